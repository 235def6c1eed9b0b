/*
 * Runs the messages of one session against the local runtime and keeps what they share: the chosen
 * model, the controller of the turn at work and the promise of a stop under way. `prompt` waits
 * until the runtime rests, lets `run` gather model, folder and system prompt and send them, and
 * races that against an abort. `stop` aborts the same controller and interrupts the runtime. As
 * `stop` clears `running` at once, a new prompt may be accepted while the interrupt still goes on,
 * and then waits for it.
 */
import type { ModelSelection } from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'
import type { ContentBlock, PromptOptions, PromptResult } from '../../../../shared/session'
import { reportBusiness, startTiming } from '../../report'
import { parseCanvasId } from '../../sandbox/sessionKey'
import { codedError } from '../codedError'
import { AGENTS_MD_MAX_BYTES } from '../home/systemPromptFile'
import type { ZuvRuntimeInstance } from '../instance/zuvRuntimeInstance'
import type { LocalDepsOptions } from './localDepsOptions'
import type { ModelCatalog } from './modelCatalog'
import { resolveSelection } from './resolveSelection'
import { sendLocalMessage } from './sendLocalMessage'
import { mapZuvError } from './zuvErrors'

export interface LocalContext extends Omit<LocalDepsOptions, 'createRuntime'> {
  /** Starts it when none runs. */
  getRuntime(): Promise<ZuvRuntimeInstance>
  /** Undefined when none runs. */
  getStartedRuntime(): Promise<ZuvRuntimeInstance | undefined>
  catalog: ModelCatalog
}

/**
 * Measured in UTF-8 bytes after trimming, so a common Chinese character counts as three; a text of
 * exactly the maximum passes. `run` calls this before it asks for a runtime, so an oversized
 * prompt starts none.
 */
function readSystemPrompt({ systemPrompt = '' }: PromptOptions): string {
  const text = systemPrompt.trim()
  if (Buffer.byteLength(text) > AGENTS_MD_MAX_BYTES)
    throw new Error('系统提示词超过本地运行时大小上限')
  return text
}

/** The turns of one session, one at a time. */
export function createLocalTurns(sessionKey: string, context: LocalContext) {
  const { getRuntime, getStartedRuntime, catalog, resolveCwd, canvasAssetsRoot } = context
  let selection: ModelSelection | undefined
  let running: AbortController | undefined
  let stopping: Promise<void> | undefined

  /** Also of what an earlier stop that failed has left at work. */
  function bringToRest(): Promise<void> {
    // Callers that overlap share one interrupt. The field is cleared after a failure too, so the
    // next prompt tries again instead of meeting the old error.
    stopping ??= getStartedRuntime()
      .then((runtime) => runtime?.interrupt(sessionKey))
      .finally(() => (stopping = undefined))
    return stopping
  }

  async function chooseModel(wanted: string): Promise<ModelSelection> {
    // An empty name keeps the last choice without asking the catalog. Provider `default` is what
    // `resolveSelection` falls back to without a list, so such a choice is resolved anew in case
    // there are models by now.
    if (!wanted && selection && selection.provider !== 'default') return selection
    return resolveSelection(wanted, await catalog.list())
  }

  async function run(
    input: string | ContentBlock[],
    options: PromptOptions,
    signal: AbortSignal,
  ): Promise<void> {
    const agentsMd = readSystemPrompt(options)
    const runtime = await getRuntime()
    const model = await chooseModel(options.model?.trim() ?? '')
    const cwd = resolveCwd(sessionKey)
    const places = { cwd, canvasId: parseCanvasId(sessionKey), canvasAssetsRoot }
    const expertSlug = options.expertSlug?.trim()
    const message = { sessionKey, cwd, input, model, agentsMd, expertSlug, places }
    const turn = await sendLocalMessage(runtime, message, signal)
    // Remembered only once the send went through, so a refused message leaves the earlier choice
    // in place.
    selection = model
    await turn.ended
  }

  return {
    isRunning: () => running !== undefined,
    isStopping: () => stopping !== undefined,

    async setModel(wanted: string): Promise<void> {
      selection = resolveSelection(wanted, await catalog.list())
      const runtime = await getRuntime()
      // Otherwise it goes with the next message.
      if (runtime.getSessionId(sessionKey)) await runtime.selectModel(sessionKey, selection)
    },

    /** Resolves when the turn has ended; `stopReason` tells why by then. */
    async prompt(
      input: string | ContentBlock[],
      options: PromptOptions,
      stopReason: () => string,
    ): Promise<PromptResult> {
      if (running) throw codedError('SESSION_BUSY', `会话正在生成中：${sessionKey}`)
      const own = new AbortController()
      // Set before the first `await`, so that a second call meanwhile is refused as busy.
      running = own
      const timing = startTiming()
      const { model } = options
      const report = (fields: object) =>
        timing.end('zuv_prompt', { task_type: 'local', ...(model && { model }), ...fields })
      reportBusiness({ name: 'zuv_prompt', status: 'start', task_type: 'local', model })
      try {
        await bringToRest()
        const stopped = new Promise<void>((resolve) => (own.signal.onabort = () => resolve()))
        const work = run(input, options, own.signal)
        await Promise.race([work, stopped])
        // What was still being prepared goes nowhere.
        if (own.signal.aborted) void work.catch(() => {})
        const reason = own.signal.aborted ? 'cancelled' : stopReason()
        report({ status: 'success', stop_reason: reason })
        return { stopReason: reason }
      } catch (error) {
        const { code } = mapZuvError(error)
        report({ status: 'fail', error_code: code, error_msg: messageOf(error) })
        throw error
      } finally {
        // `stop` may have cleared the field and a later prompt filled it with its own controller,
        // which must stay.
        if (running === own) running = undefined
      }
    },

    /** Resolves when the agent has come to rest. */
    async stop(): Promise<void> {
      running?.abort()
      running = undefined
      await bringToRest()
    },
  }
}
