import { randomUUID } from 'node:crypto'
import {
  isNetworkError,
  NETWORK_ERROR_CODE,
  normalizeThrownError,
  resolveErrorCategoryByCode,
} from '../../../../shared/errors'
import { SESSION_NOT_BOUND_CODE } from '../../../../shared/session'
import type { ContentBlock, PromptOptions, PromptResult } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import type { ClientCore } from './clientCore'
import type { Connector } from './connector'
import { isConnectionLostError, isUnknownConnection, rpcCodeOf } from './lostConnection'
import { buildPrompt } from './promptContent'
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

  /** Starts over with every update; a user who has to answer may take all the time. */
  function watchIdle(run: PromptRun, limitMs: number) {
    let timer: NodeJS.Timeout | undefined
    const strike = () => {
      if (connector.isReconnecting() || questions.hasPendingQuestionRequest()) return arm()
      run.idleStruck = true
      hostLog.warn(
        `[sessionService] prompt idle timeout: no chunk in ${limitMs}ms, abort & trigger reconnect`,
      )
      run.abort.abort()
      connector.handleConnectionLost('idle_timeout')
    }
    const arm = () => {
      clearTimeout(timer)
      if (limitMs > 0) timer = setTimeout(strike, limitMs)
    }
    arm()
    return { touch: arm, stop: () => clearTimeout(timer) }
  }

  /** Decides whether the connection has to be made anew. */
  function judgeConnection(error: Error): void {
    if (isConnectionLostError(error)) {
      if (Number(rpcCodeOf(error)) === SESSION_NOT_BOUND_CODE) connector.handleSessionNotBound()
      else connector.handleConnectionLost('post_404')
    } else if (/connection\s+(?:is\s+)?closed/i.test(error.message))
      connector.handleConnectionLost('acp_connection_closed')
    else if (isNetworkError(error)) connector.handleConnectionLost('prompt_network_error')
    else if (error.name === 'SandboxTransportEvent')
      connector.handleConnectionLost('transport_event')
  }

  function idleError(limitMs: number): Error {
    const seconds = Math.round(limitMs / 1000)
    const message = `生成中断：沙箱已 ${seconds}s 未返回新内容，请重新发送或刷新页面重试`
    const fields = { name: 'SandboxIdleTimeoutError', code: 'idle_timeout' }
    return Object.assign(new Error(message), fields)
  }

  const statusOf = (error: object) => (error as { status?: unknown }).status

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
    const idle = watchIdle(run, limitMs)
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
        const seconds = Math.round(limitMs / 1000)
        report('fail', {
          error_code: 'idle_timeout',
          error_msg: `沙箱 ${seconds}s 未返回新内容`,
          error_category: 'sandbox_timeout',
          log_level: 'error',
        })
        throw idleError(limitMs)
      }
      if (run.abort.signal.aborted || error.name === 'AbortError') return stopped(run)
      judgeConnection(error)
      const code = String(rpcCodeOf(error) ?? statusOf(error) ?? '')
      const message = error.message || error.name
      const category = resolveErrorCategoryByCode(code, message)
      report('fail', { error_code: code, error_msg: message, ...category })
      // Only texts reach the page, which offers to rebuild the session by this code.
      if (code === String(SESSION_NOT_BOUND_CODE)) throw Object.assign(error, { code })
      if (/^5\d\d$/.test(code))
        throw Object.assign(new Error(`沙箱服务异常：接口返回状态码 ${code}`, { cause: error }), {
          code,
        })
      if (error.name !== 'SandboxTransportEvent') throw error
      const text = '连接已中断，请检查网络后重试'
      const fields = { name: 'SandboxNetworkError', code: NETWORK_ERROR_CODE }
      throw Object.assign(new Error(text, { cause: error }), fields)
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
        cancelling = taken.catch(() => {})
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
