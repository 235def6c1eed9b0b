import { actionOf } from '../../../shared/errors/turn'
import type { ChatTurn } from '../../conversation/chatTurn'
import { errorBlock } from '../../conversation/store/lifecycle/errorBlock'
import { t } from '../../i18n'
import type { OutgoingMessage } from '../outgoingMessage'
import type { Kept } from './keptMessages'

/**
 * Without a reason of its own it only says that the agent doesn't have the message. One that its author
 * stopped has not failed.
 */
export function asUnsent(
  turn: ChatTurn,
  { isStopped, failure }: Pick<Kept<OutgoingMessage>, 'isStopped' | 'failure'>,
): ChatTurn {
  if (isStopped) return { ...turn, status: 'cancelled', stopReason: 'cancelled' }
  const { action = actionOf(t, 'retry'), actions = [action], ...reason } = failure ?? {}
  const block = errorBlock({ message: t('chat.page.unsent'), ...reason, action, actions })
  return { ...turn, status: 'error', blocks: [block] }
}
