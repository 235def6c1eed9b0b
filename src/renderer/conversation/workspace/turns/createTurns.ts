/*
 * Joins sending, stopping, approvals and answers into one object over the same parts, so that they
 * share the store, the runs and the two prompting flags. Messages and answers sent as text go
 * through one driver, which ends the turn or shows its failure.
 */
import { clearPersistedChatError } from '../../diagnostics/chatErrorSnapshot'
import { createApprovals } from '../answers/answerApproval'
import { createAnswers } from '../answers/answerQuestion'
import { outcomeOf } from '../taskOutcome'
import { createAbort } from './abortTurn'
import { createSend } from './sendTurn'
import { createTurnDriver } from './turnDriver'
import type { TurnParts } from './turnParts'

const ANSWER_FAILED = '回答提交失败，请稍后重试'

/** Everything that a user says to an agent: messages, answers to what it asks, and that it shall stop. */
export function createTurns(given: TurnParts) {
  const { store, isPrompting, isPromptSent, runs, session } = given
  const parts = {
    ...given,
    // The stored error of an earlier turn goes first, then the conversation's own hook runs.
    onBegin() {
      clearPersistedChatError(given.key())
      given.onBegin?.()
    },
  }
  const drive = createTurnDriver(parts)

  async function answer(text: string): Promise<string | undefined> {
    await session.start({})
    return (await session.prompt(text)).stopReason
  }

  return {
    send: createSend(parts, drive),
    abort: createAbort(parts),
    handleApproval: createApprovals(parts),
    ...createAnswers({
      ...parts,
      async sendText(text) {
        parts.onBegin()
        const run = runs.begin()
        // Has to follow the begin above, which sets this flag to false.
        isPromptSent.value = true
        // The turn shows what went wrong.
        await drive(run, () => answer(text), ANSWER_FAILED).catch(() => {})
      },
      // While a prompt runs, its driver ends the turn, so nothing may be ended here.
      endUnanswered() {
        if (isPrompting.value) return
        store.endTurn('end_turn')
        parts.onEnd?.(outcomeOf(store.turns.at(-1)))
      },
    }),
  }
}
