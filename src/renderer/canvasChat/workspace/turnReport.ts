/*
 * Builds the two callbacks that account for the end of a turn, one for a turn that settled and one
 * for a turn that failed, both ending in the same event. The turn's own fields are read on
 * creation, the task type and model only when it ends.
 */
import type { ChatTurn } from '../../conversation/chatTurn'
import type { TurnReport } from '../../conversation/workspace/turns/turnParts'
import { reportBusiness } from '../../reporting/bizTracker'
import type { CanvasChatState } from './types'

/** The usage event of one turn. */
export function createTurnReport(
  state: CanvasChatState,
  turn: ChatTurn,
  isFirst: boolean,
): TurnReport {
  const { id, createdAt, cardSource, expertId = '' } = turn
  const report = (stop_reason: string) =>
    reportBusiness({
      name: 'chat_turn',
      status: stop_reason === 'error' ? 'fail' : 'success',
      duration_ms: Date.now() - createdAt,
      turn_id: id,
      scene: 'canvas',
      canvas_id: String(state.canvasId),
      task_type: state.sessionTaskType.value,
      expert_id: expertId,
      is_first: isFirst,
      model: state.modelId() || 'auto',
      ...(cardSource && { card_source: cardSource }),
      stop_reason,
      _dedupe_key: `chat_turn_${id}`,
    })
  return {
    settled({ stopReason }, isStopped, isGivenUp) {
      // A stop outranks a give-up, and both outrank the agent's own reason. A stopped turn is
      // reported as 'cancelled' and still counts as a success, since only 'error' becomes 'fail'.
      report(isStopped ? 'cancelled' : isGivenUp ? 'error' : (stopReason ?? 'end_turn'))
    },
    failed: (_, isStopped) => report(isStopped ? 'cancelled' : 'error'),
  }
}
