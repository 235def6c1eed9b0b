import { isConnectionLoss, isSessionGone, resolveCaughtError } from '../../../../shared/errors/turn'
import { persistChatError } from '../../diagnostics/chatErrorSnapshot'
import { turnErrorDeps, turnErrors } from '../../turnErrors'
import type { TurnFiles } from '../files/turnFiles'
import { createOfflineTurnGuard } from '../offlineTurnGuard'
import type { SandboxCare } from '../sandbox/sandboxCare'
import { outcomeOf } from '../taskOutcome'
import type { WorkspaceContext } from '../types'
import { createEndlessAnswerGuard } from './endlessAnswerGuard'
import type { TurnRun, TurnRuns } from './turnRuns'

export interface TurnDriverParts {
  runs: TurnRuns
  files: TurnFiles
  sandbox: SandboxCare
  saveLater(): void
}

/** Brings a prompt to its end, and shows what became of it. */
export function createTurnDriver(workspace: WorkspaceContext, parts: TurnDriverParts) {
  const { store, taskId, taskType, sendError, onTurnEnd } = workspace
  const { runs, files, sandbox, saveLater } = parts

  const cancelAgent = () => void window.api.sandbox.cancel(taskId()).catch(() => {})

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

  function close(stopReason = 'end_turn'): void {
    store.endTurn(stopReason, store.getLastEndTurnError())
    sandbox.replaceIfReadonly()
    void files.reconcileSideEffectArtifacts()
    onTurnEnd(outcomeOf(store.turns.at(-1)))
    saveLater()
  }

  function fail(run: TurnRun, error: unknown, fallback?: string): void {
    console.error('[useChatWorkspace] send failed:', error)
    const caught = resolveCaughtError(turnErrorDeps, turnErrors, error, fallback, taskType())
    const { message, code, action, isReadonlyFs } = caught
    sendError.value = message
    store.errorTurn(message, code, action)
    const userText = store.turns.at(-1)?.userMessage.content ?? ''
    persistChatError(taskId(), { message, code, action, userText, createdAt: Date.now() })
    if (isReadonlyFs) sandbox.giveUp()
    if (run.isReceived && taskType() === 'cloud' && isConnectionLoss(code)) {
      runs.forget()
      sandbox.noteBehind()
    }
    if (isSessionGone((error as Error | undefined)?.message ?? '')) sandbox.noteForgotten()
    void files.reconcileSideEffectArtifacts()
    onTurnEnd('error')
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
      if (run.isStopped) return
      runs.finish(run)
      close(stopReason ?? undefined)
    } catch (error) {
      if (run.isStopped) return
      runs.finish(run)
      fail(run, error, fallback)
      throw error
    } finally {
      endless.stop()
      outage?.stop()
    }
  }
}

export type TurnDriver = ReturnType<typeof createTurnDriver>
