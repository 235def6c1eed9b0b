import type { ChatTurn } from '../../chatTurn'
import { USER_TEXT_MAX } from '../../diagnostics/chatErrorSnapshot'
import type { ChatErrorSnapshot } from '../../diagnostics/chatErrorSnapshot'
import { findBlock } from '../blocks'
import { genBlockId, genTurnId } from '../ids'
import { errorBlock } from './errorBlock'

/** Shows a task's last failure again; false when there is none or it is shown already. */
export function showStoredError(turns: ChatTurn[], snapshot?: ChatErrorSnapshot): boolean {
  if (!snapshot?.message) return false
  const { message, userText = '', createdAt } = snapshot
  const isShown = (turn: ChatTurn) => findBlock(turn, 'error', (one) => one.message === message)
  if (turns.some(isShown)) return false

  const block = errorBlock(snapshot, createdAt || undefined)
  const failed = userText.trim()
  const isFailed = ({ userMessage }: ChatTurn) =>
    userMessage.content.slice(0, USER_TEXT_MAX).trim() === failed
  const last = turns.at(-1)
  if (last && isFailed(last)) {
    // Its agent may be about to answer after all, or has told itself what went wrong.
    if (last.status === 'streaming' || last.status === 'error') return false
    last.blocks.push(block)
    last.status = 'error'
    last.endedAt = block.createdAt
    return true
  }
  // The conversation has gone on, and the program ended before page storage had forgotten the failure.
  if (turns.some(isFailed)) return false
  turns.push({
    id: genTurnId(),
    userMessage: { id: genBlockId(), content: userText },
    blocks: [block],
    status: 'error',
    artifacts: [],
    createdAt: block.createdAt,
    endedAt: block.createdAt,
  })
  return true
}
