/*
 * Builds one usage event per send in two steps. What was sent is fixed when the report is created,
 * together with the start of the timing; the event goes out only when the prompt settles or fails.
 * A stop by the user overrides either status with cancelled.
 */
import { reportBusiness, startTiming } from '../../../reporting/bizTracker'
import type { PromptResult } from '../../../../shared/session'
import { sanitizeUserInputForLog } from '../sanitizeUserInputForLog'
import type { ChatSendOptions, WorkspaceContext } from '../types'

interface SentTurn {
  id: string
  /** The conversation had none before. */
  isFirst: boolean
  /** What the bubble shows. */
  text: string
}

/** The usage event of one send: what was sent, then how it went. */
export function createTurnReport(
  { taskType, uiModelId }: WorkspaceContext,
  { id, isFirst, text }: SentTurn,
  { agentId, expertName = '', skill }: ChatSendOptions,
) {
  // The model is read here once, so a change during the answer doesn't alter the event.
  const sent = {
    name: 'chat_turn',
    turn_id: id,
    task_type: taskType(),
    scene: 'chat',
    expert_id: String(agentId ?? ''),
    expert_name: expertName,
    skill_slug: skill?.slug ?? '',
    skill_name: skill?.name ?? '',
    is_first: isFirst,
    model: uiModelId(),
    user_input: sanitizeUserInputForLog(text),
    _dedupe_key: `chat_turn_${id}`,
  }
  const timing = startTiming()
  const report = (status: 'success' | 'fail', isStopped: boolean, fields: object) =>
    reportBusiness({
      ...sent,
      status: isStopped ? 'cancelled' : status,
      duration_ms: timing.elapsed(),
      ...fields,
    })

  return {
    settled({ stopReason }: PromptResult, isStopped: boolean, isGivenUp: boolean): void {
      // An answer that came after its run was given up counts as a failure, even with a normal
      // stop reason.
      const status = isGivenUp || stopReason === 'error' ? 'fail' : 'success'
      report(status, isStopped, stopReason ? { stop_reason: stopReason } : {})
    },
    failed(thrown: unknown, isStopped: boolean): void {
      // Anything can be thrown, so null and undefined become an empty object before the fields are
      // read.
      const { stopReason, code, status } = (thrown ?? {}) as Record<string, unknown>
      // The code goes before the status: an error with only status 503 gives '503', and one with
      // neither leaves the field out.
      const error_code = String(code ?? status ?? '')
      const fields = { stop_reason: stopReason ?? 'error', ...(error_code && { error_code }) }
      report('fail', isStopped, fields)
    },
  }
}
