/*
 * Runs a prompt in a race against the user's stop, an endless answer and, for local tasks, a lost
 * network. Whichever comes first decides: a stop leaves quietly, an answer finalizes the turn, and
 * a failure is shown, stored and thrown on. The losers of the race aren't cancelled by it, so a
 * prompt may still settle later, when its run is no longer the current one.
 */
import { isAnswerLost, resolveCaughtError } from '../../../../shared/errors/turn'
import { persistChatError } from '../../diagnostics/chatErrorSnapshot'
import { turnErrorDeps, turnErrors } from '../../turnErrors'
import { createOfflineTurnGuard } from '../offlineTurnGuard'
import { outcomeOf } from '../taskOutcome'
import { createEndlessAnswerGuard } from './endlessAnswerGuard'
import type { TurnParts } from './turnParts'
import type { TurnRun } from './turnRuns'

/** Brings a prompt to its end, and shows what became of it. */
export function createTurnDriver(parts: TurnParts) {
  const { store, taskType, runs, session, isPromptSent, onEnd } = parts

  // Nobody waits for this cancel, so its rejection is swallowed here.
  const cancelAgent = () => void session.cancel().catch(() => {})

  /** A local agent gets nowhere without its model; a cloud one works on while this machine is away. */
  function guardAgainstOutage() {
    if (taskType() !== 'local') return undefined
    return createOfflineTurnGuard({
      shouldFail: () => store.currentTurn.value !== undefined,
      onOfflineAbort() {
        console.warn('[useChatWorkspace] 断网且本轮未结束，中断在途 turn 并收尾为网络错误')
        cancelAgent()
      },
    })
  }

  function fail(wasSent: boolean, error: unknown, fallback?: string): void {
    console.error('[useChatWorkspace] send failed:', error)
    const caught = resolveCaughtError(turnErrorDeps, turnErrors, error, fallback, taskType())
    parts.handlePromptCatch(error, caught)
    const { message, code, action } = caught
    const userText = store.turns.at(-1)?.userMessage.content ?? ''
    persistChatError(parts.key(), { message, code, action, userText, createdAt: Date.now() })
    // The cloud agent may still be answering. Forgetting that this page has sent lets a reopened
    // session set the prompting flags from what the agent reports; that has to happen before the
    // restore.
    if (wasSent && taskType() === 'cloud' && isAnswerLost(caught)) {
      runs.forget()
      session.restore()
    }
    onEnd?.('error')
  }

  /** `prompt` resolves with the reason for which the agent stopped. Rejects with what is shown. */
  return async (
    run: TurnRun,
    prompt: () => Promise<string | undefined>,
    fallback?: string,
  ): Promise<void> => {
    const endless = createEndlessAnswerGuard(() => store.currentTurn.value, cancelAgent)
    const outage = guardAgainstOutage()
    try {
      const ways = [prompt(), run.stopped, endless.failure, ...(outage ? [outage.failure] : [])]
      const stopReason = await Promise.race(ways)
      // Whoever stopped the run has taken care of its turn; ending it here could hit a newer one.
      if (run.isStopped) return
      runs.finish(run)
      // A prompt that resolves without a reason counts as a normal end.
      parts.finalizeTurnOnEnd(stopReason ?? 'end_turn')
      onEnd?.(outcomeOf(store.turns.at(-1)))
    } catch (error) {
      if (run.isStopped) return
      // Read before the finish, which clears the flag; afterwards a lost cloud answer would never
      // be restored.
      const wasSent = isPromptSent.value
      runs.finish(run)
      fail(wasSent, error, fallback)
      throw error
    } finally {
      // Both guards end with the race, however it went, so that neither acts on a later turn.
      endless.stop()
      outage?.stop()
    }
  }
}

export type TurnDriver = ReturnType<typeof createTurnDriver>
