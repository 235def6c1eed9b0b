import type { ChatTurn } from '../../chatTurn'
import type { Frame } from '../frame'
import type { ProseHandlers } from '../prose/proseHandlers'
import type { ConversationState } from '../state'
import { createStaleScan } from '../tools/staleToolCalls'
import type { RequestOwners } from './requestOwners'
import type { createSeenFrames } from './seenFrames'

/** What counts as work on a turn. */
export const CONTENT_KINDS = new Set([
  'agent_message_chunk',
  'agent_thought_chunk',
  'tool_call',
  'tool_call_update',
  'plan',
  'available_commands_update',
])

export type BlockHandler = (turn: ChatTurn, frame: Frame) => void

export interface ChunkParts {
  handlers: Record<string, BlockHandler | undefined>
  prose: ProseHandlers
  requests: RequestOwners
  seenFrames: ReturnType<typeof createSeenFrames>
  /** Makes a finished turn current again if the update still belongs to it. */
  acceptLate(turn: ChatTurn, frame: Frame): boolean
}

/** The one way by which the agent's work reaches a turn. */
export function createChunkIntake({ turns, currentTurn }: ConversationState, parts: ChunkParts) {
  const { handlers, prose, requests, seenFrames, acceptLate } = parts
  const markStaleToolCalls = createStaleScan()

  function isForeign(turn: ChatTurn, { kind, requestId, isHistory }: Frame): boolean {
    const owner = requests.ownerOf(requestId)
    // The past comes in order, but parts of it may be told twice.
    if (isHistory) return !currentTurn.value && owner !== undefined && owner !== turn
    if (requests.isRequestIdDropped(turn, requestId)) return true
    if (!owner || owner === turn) return false
    console.warn('[useMessageStore] 丢弃上一轮残留 live chunk（requestId 归属其他 turn）', {
      sessionUpdate: kind,
      requestId,
      turnId: turn.id,
      ownerTurnId: owner.id,
    })
    return true
  }

  return (frame: Frame): void => {
    const turn = currentTurn.value ?? turns.at(-1)
    if (!turn || isForeign(turn, frame)) return
    if (!currentTurn.value && !acceptLate(turn, frame)) return
    if (!seenFrames.remember(frame)) return
    requests.claim(frame.requestId, turn)
    prose.showHeldText(frame)
    handlers[frame.kind]?.(turn, frame)
    if (CONTENT_KINDS.has(frame.kind)) {
      turn.lastContentActivityAt = Date.now()
      delete turn.retryReason
    }
    markStaleToolCalls(turn)
  }
}
