import { reportBusiness } from '../../../reporting/bizTracker'
import type { TaskSession } from '../session/taskSession'
import { outcomeOf } from '../taskOutcome'
import { promptOptions } from '../turns/promptInput'
import type { TurnDriver } from '../turns/turnDriver'
import type { TurnRuns } from '../turns/turnRuns'
import type { WorkspaceContext } from '../types'
import { createApprovals } from './answerApproval'
import { createAnswers } from './answerQuestion'

const ANSWER_FAILED = '回答提交失败，请稍后重试'

interface TurnParts {
  session: TaskSession
  runs: TurnRuns
  drive: TurnDriver
}

/** The user's answers to a task's agent: to its questions, and to what it asks leave for. */
export function createAnswersOfTask(
  workspace: WorkspaceContext,
  { session, runs, drive }: TurnParts,
) {
  const { store, taskId, isPrompting, isPromptSent, sendError, onTurnEnd } = workspace

  async function prompt(text: string): Promise<string | undefined> {
    await session.ensureSession({}, { skipHistoryReplay: true })
    const result = await window.api.sandbox.prompt(text, promptOptions(workspace))
    return result.stopReason
  }

  const side = {
    store,
    hostKey: taskId,
    report: (name: string, details: Record<string, string>) =>
      reportBusiness({ name, session_id: taskId(), ...details }),
  }
  return {
    handleApproval: createApprovals(side),
    ...createAnswers({
      ...side,
      async sendText(text) {
        sendError.value = ''
        const run = runs.begin()
        isPromptSent.value = true
        // The turn shows what went wrong.
        await drive(run, () => prompt(text), ANSWER_FAILED).catch(() => {})
      },
      endUnanswered() {
        if (isPrompting.value) return
        store.endTurn('end_turn')
        onTurnEnd(outcomeOf(store.turns.at(-1)))
      },
    }),
  }
}
