import type { ChatTurn } from '../../conversation/chatTurn'
import { reportBusiness } from '../../reporting/bizTracker'
import type { CanvasChatState } from './types'

/** The usage event of one turn. */
export function createTurnReport(state: CanvasChatState, turn: ChatTurn, isFirst: boolean) {
  const { id, createdAt, cardSource, expertId = '' } = turn
  return (stopReason: string): void =>
    reportBusiness({
      name: 'chat_turn',
      status: stopReason === 'error' ? 'fail' : 'success',
      duration_ms: Date.now() - createdAt,
      turn_id: id,
      scene: 'canvas',
      canvas_id: String(state.canvasId),
      task_type: state.sessionTaskType.value,
      expert_id: expertId,
      is_first: isFirst,
      model: state.modelId() || 'auto',
      ...(cardSource && { card_source: cardSource }),
      stop_reason: stopReason,
      _dedupe_key: `chat_turn_${id}`,
    })
}
