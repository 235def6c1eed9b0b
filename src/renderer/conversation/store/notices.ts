import { MODEL_NOTICES } from '../../../shared/errors/modelTrouble'
import type { ChatTurn } from '../chatTurn'
import type { Frame } from './frame'
import { genBlockId } from './ids'

/** Shows what the model was asked without, at the moment at which it was. */
export function handleNotice(turn: ChatTurn, { update }: Frame): void {
  const notice = MODEL_NOTICES.find((known) => known === update.notice)
  if (notice) turn.blocks.push({ id: genBlockId(), type: 'notice', notice, createdAt: Date.now() })
}
