import type { ErrorAction } from '../../../../shared/errors/turn'
import type { ChatTurn } from '../../chatTurn'
import { turnErrors } from '../../turnErrors'
import { cancelApprovals } from '../approvals'
import { errorBlock } from './errorBlock'
import type { ShownError } from './errorBlock'
import { settleBlocks } from './settleBlocks'

/** Nothing was sent with it and nothing came of it. */
const isEmpty = ({ userMessage: { content, images, files, inspirations }, blocks }: ChatTurn) =>
  !content && !images && !files && !inspirations && blocks.length === 0

/** The turn that a failure belongs to when none is running; an empty one gives way. */
export function lastTurnToFail(turns: ChatTurn[]): ChatTurn | undefined {
  const last = turns.at(-1)
  if (last && turns.length > 1 && isEmpty(last)) turns.pop()
  return turns.at(-1)
}

/** The error block says better what the agent streamed as raw text. */
function removeRawErrors({ blocks }: ChatTurn, { type }: ErrorAction): void {
  const ownsText = turnErrors.findHandlerByAction(type)?.ownsText
  if (!ownsText) return
  for (let index = blocks.length - 1; index >= 0; index--) {
    const block = blocks[index]!
    if (block.type === 'text' && ownsText(block.content.trim())) blocks.splice(index, 1)
  }
}

export function failTurn(turn: ChatTurn, error: ShownError): void {
  const { action, actions = action && [action] } = error
  settleBlocks(turn, 'completed')
  cancelApprovals(turn)
  if (action) removeRawErrors(turn, action)
  turn.blocks.push(errorBlock({ ...error, actions }))
  turn.status = 'error'
  turn.endedAt = Date.now()
}
