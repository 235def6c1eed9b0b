import { randomUUID } from 'node:crypto'
import { normalizeThrownError } from '../../../../shared/errors'
import type { ContentBlock, PromptOptions, PromptResult } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import type { ClientCore } from './clientCore'
import type { Connector } from './connector'
import { watchIdle } from './idleWatch'
import { isUnknownConnection } from './lostConnection'
import { buildPrompt } from './promptContent'
import { failureFields, idleFailure, lossOf, NOT_BOUND, toPageError } from './promptFailure'
import type { Questions } from './questions'

const DEFAULT_PROMPT_IDLE_TIMEOUT_MS = 300_000

/** What belongs to one prompt alone, so that nothing late reaches the next one. */
interface PromptRun {
  abort: AbortController
  dialogueId: string
  forcedReason?: string
  idleStruck?: boolean
  /** The agent has told something of this turn. */
  hasBegun?: boolean
}

const stopped = ({ forcedReason = 'cancelled' }: PromptRun): PromptResult => ({
  stopReason: forcedReason,
})

export function createPromptTurn(core: ClientCore, connector: Connector, questions: Questions) {
  let current: PromptRun | undefined
  /** Settles when the agent has taken the last cancel. */
  let cancelling: Promise<unknown> = Promise.resolve()

  const watchRun = (run: PromptRun, limitMs: number) =>
    watchIdle(limitMs, {
      // A user who has to answer may take all the time.
      isExcused: () => connector.isReconnecting() || questions.hasPendingQuestionRequest(),
      onIdle() {
        run.idleStruck = true
        hostLog.warn(
          `[sessionService] prompt idle timeout: no chunk in ${limitMs}ms, abort & trigger reconnect`,
        )
        run.abort.abort()
        connector.handleConnectionLost('idle_timeout')
      },
    })

  /** Has the connection made anew where it has gone. */
  function mendConnection(error: Error): void {
    const loss = lossOf(error)
    if (loss === NOT_BOUND) connector.handleSessionNotBound()
    else if (loss) connector.handleConnectionLost(loss)
  }

  /** The user can stop a prompt while it waits. */
  async function waitForConnection({ abort: { signal } }: PromptRun): Promise<void> {
    const stop = new Promise((resolve) => signal.addEventListener('abort', resolve))
    // A cancel names no turn: one that the agent takes late would stop this one.
    await Promise.race([cancelling.then(connector.ensureConnected), stop])
  }

  async function prompt(
    input: string | ContentBlock[],
    options: PromptOptions = {},
  ): Promise<PromptResult> {
    if (current && !current.abort.signal.aborted)
      throw new Error('[sessionService] already prompting')
    const run: PromptRun = {
      abort: new AbortController(),
      dialogueId: options.retry_of_dialogue_id || randomUUID(),
    }
    current = run
    // From here on an end that comes late belongs to the turn before.
    core.setPrompting(true)
    try {
      await waitForConnection(run)
      return await send(run, input, options).catch(async (error: unknown) => {
        if (run.hasBegun || !isUnknownConnection(error)) throw error
        hostLog.warn('[sessionService] prompt refused before it began, sending it once more')
        await waitForConnection(run)
        return send(run, input, options)
      })
    } finally {
      if (current === run) {
        current = undefined
        core.setPrompting(false)
      }
    }
  }

  async function send(
    run: PromptRun,
    input: string | ContentBlock[],
    options: PromptOptions,
  ): Promise<PromptResult> {
    if (run.abort.signal.aborted) return stopped(run)
    const { session, info } = core
    if (!session) throw new Error('[sessionService] session not connected')
    // The turn that asked is over, and its question must not excuse the silence of this one.
    questions.reset()
    const limitMs = options.idleTimeoutMs ?? DEFAULT_PROMPT_IDLE_TIMEOUT_MS
    const conversationId = randomUUID()
    const report = (status: string, fields: object = {}) =>
      reportBusiness({
        name: 'sandbox_prompt',
        stage: 'session_prompt',
        prompt_status: status,
        dialogue_id: run.dialogueId,
        conversation_id: conversationId,
        sandbox_id: info?.sandboxId,
        session_id: session.id,
        ...fields,
      })
    report('start', { model: options.model })
    const idle = watchRun(run, limitMs)
    try {
      const result = await session.prompt({
        prompt: buildPrompt(input, options),
        _meta: options._meta,
        signal: run.abort.signal,
        onChunk() {
          run.hasBegun = true
          idle.touch()
        },
      })
      report('success', { stop_reason: result?.stopReason })
      return result
    } catch (thrown) {
      const error = normalizeThrownError(thrown)
      if (run.idleStruck) {
        const { error: idleError, fields } = idleFailure(limitMs)
        report('fail', fields)
        throw idleError
      }
      if (run.abort.signal.aborted || error.name === 'AbortError') return stopped(run)
      mendConnection(error)
      report('fail', failureFields(error))
      throw toPageError(error)
    } finally {
      idle.stop()
    }
  }

  return {
    prompt,
    async cancel(): Promise<{ ok: boolean; error?: unknown }> {
      const { session } = core
      current?.abort.abort()
      if (!session) return { ok: true }
      try {
        const taken = session.cancel()
        core.isStopping = true
        cancelling = taken.catch(() => {}).then(() => void (core.isStopping = false))
        await taken
        return { ok: true }
      } catch (error) {
        hostLog.warn('[sessionService] cancel failed:', error)
        return { ok: false, error: (error as Error).message }
      }
    },
    /** Ends the turn for the user; the agent is not asked to stop. */
    forceEndPrompt(reason = 'end_turn'): void {
      if (!current) return
      current.forcedReason = reason
      current.abort.abort()
      hostLog.info(`[sessionService] forceEndPrompt: aborted current prompt with reason=${reason}`)
    },
    getCurrentDialogueId: () => current?.dialogueId ?? '',
  }
}
