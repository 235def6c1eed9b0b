/*
 * Sends two kinds of report about a turn: the error it showed, and what user and assistant said in
 * it. Both spread the same context, which is read from the store's options at each report, so a
 * session or task type that has changed since the store was made is told as it is now.
 */
import { reportTurnErrorToYarrin } from '../../../../shared/errors/turn'
import type { TurnErrorDescriptor } from '../../../../shared/errors/turn'
import { reportBusiness, reportChatText } from '../../../reporting/bizTracker'
import type { ChatTurn } from '../../chatTurn'
import type { MessageStoreOptions } from '../options'

export function createTurnReports({ getErrorReportContext, getTaskType }: MessageStoreOptions) {
  const about = (turn: ChatTurn) => ({
    ...getErrorReportContext?.(),
    turn_id: turn.id,
    task_type: getTaskType?.(),
  })
  return {
    reportTurnError(turn: ChatTurn, handlerName: string, shown: TurnErrorDescriptor): void {
      const { message, code, error_category, log_level } = shown
      reportTurnErrorToYarrin(reportBusiness, {
        ...about(turn),
        phase: 'end_turn',
        handlerName,
        message,
        code,
        error_category,
        log_level,
        stopReason: turn.stopReason,
        isHistory: turn.isHistory,
      })
    },

    /** What was said in a turn that is over. */
    reportChatTexts(turn: ChatTurn, answer: string): void {
      // A replayed turn, or one that still waits for the user, sends no texts at all.
      if (turn.isHistory || turn.status === 'waiting_user') return
      const texts = { user: turn.userMessage.content, assistant: answer }
      // One report for each role; for a turn with id t1 the keys are chat_user_text_t1 and
      // chat_assistant_text_t1, the same ones if it is reported again.
      for (const [role, text] of Object.entries(texts))
        reportChatText({
          ...about(turn),
          role,
          text,
          expert_id: turn.expertId,
          expert_name: turn.expertName,
          stop_reason: turn.stopReason,
          turn_status: turn.status,
          _dedupe_key: `chat_${role}_text_${turn.id}`,
        })
    },
  }
}
