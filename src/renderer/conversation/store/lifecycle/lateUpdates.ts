import type { ChatTurn } from '../../chatTurn'
import { findLastBlock } from '../blocks'
import type { Frame } from '../frame'
import { chunkText } from '../prose/chunkText'
import type { ProseType } from '../prose/proseBlocks'
import { isQuestionToolCall } from '../questions/questionTool'
import type { ConversationState } from '../state'
import { textOf } from '../wire'

/** So long after its end a live turn still takes what was on its way. */
const LATE_CHUNK_GRACE_MS = 15_000
const LATE_CHUNK_RECLOSE_DELAY_MS = 600
const HISTORY_TAIL_RECLOSE_DELAY_MS = 3_000

const PROSE: Record<string, ProseType | undefined> = {
  agent_message_chunk: 'text',
  agent_thought_chunk: 'thinking',
}
const TOOL_KINDS = ['tool_call', 'tool_call_update']

const isLateQuestion = (frame: Frame) =>
  frame.kind === 'available_commands_update' ||
  (frame.kind === 'tool_call' && isQuestionToolCall(frame))

/** What a late update brings, in a few words; nothing for one that can't re-open a turn. */
function contentOf({ kind, update }: Frame): string | undefined {
  if (PROSE[kind]) return chunkText(update).slice(0, 60)
  return TOOL_KINDS.includes(kind) ? textOf(update.toolCallId, update.id) : undefined
}

function mayReopen(turn: ChatTurn, isHistory: boolean): boolean {
  if (turn.status !== 'completed' || turn.stopReason !== 'end_turn') return false
  if (isHistory) return Boolean(turn.isHistory)
  if (turn.isHistory && !turn.syntheticEnded) return false
  return !turn.endedAt || Date.now() - turn.endedAt <= LATE_CHUNK_GRACE_MS
}

/** A past that has its end is whole already. */
function closingDelayOf({ isHistory, syntheticEnded }: ChatTurn): number {
  if (!isHistory) return LATE_CHUNK_RECLOSE_DELAY_MS
  return syntheticEnded ? HISTORY_TAIL_RECLOSE_DELAY_MS : 0
}

/** Lets the text go on where it stopped. */
function reopenProse(turn: ChatTurn, type: ProseType): void {
  const block = findLastBlock<ProseType>(turn, type)
  if (!block?.content || block.parentToolUseId) return
  block.isOpen = block.isStreaming = true
  if (block.type === 'thinking') block.startedAt = Date.now() - (block.durationMs ?? 0)
}

/** Finds a place for what an agent sends after the end of its turn. */
export function createLateUpdates(
  { currentTurn }: ConversationState,
  endTurn: (stopReason: string) => void,
) {
  let closing: ReturnType<typeof setTimeout> | undefined

  function reopen(turn: ChatTurn, frame: Frame, content: string): void {
    console.warn('[useMessageStore] late chunk re-opens the turn', {
      reason: frame.isHistory ? 'synthetic-endturn-history-tail' : 'prompt-resolve-race',
      sessionUpdate: frame.kind,
      content,
      msSinceEnd: turn.endedAt ? Date.now() - turn.endedAt : -1,
    })
    currentTurn.value = turn
    turn.status = 'streaming'
    const prose = PROSE[frame.kind]
    if (prose) reopenProse(turn, prose)
    clearTimeout(closing)
    const close = () => {
      if (currentTurn.value === turn) endTurn('end_turn')
    }
    closing = setTimeout(close, closingDelayOf(turn))
  }

  return {
    /** Makes the last turn current again when the update still belongs to it. */
    acceptLate(last: ChatTurn, frame: Frame): boolean {
      if (isLateQuestion(frame)) {
        const isOver = last.status === 'completed' || last.status === 'waiting_user'
        if (!isOver || last.stopReason !== 'end_turn') return false
        currentTurn.value = last
        return true
      }
      const content = contentOf(frame)
      if (!content || !mayReopen(last, frame.isHistory)) return false
      reopen(last, frame, content)
      return true
    },
    keepClosed: () => clearTimeout(closing),
  }
}
