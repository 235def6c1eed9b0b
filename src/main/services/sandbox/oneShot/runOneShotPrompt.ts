import { randomUUID } from 'node:crypto'
import { setTimeout as wait } from 'node:timers/promises'
import { resolveGenerateError } from '../../../../shared/errors/generateError'
import type { OneShotPrompt } from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'
import { reportBusiness, reportSandboxTaskResult, startTiming } from '../../report'
import { getAuthEnterpriseId, getAuthToken } from '../authReaders'
import { getCloudAgentConversation } from '../backend/conversationApi'
import type { SandboxConversation } from '../backend/types'
import type { HttpFailure } from '../cloud/timedRequest'
import {
  DEFAULT_RETRY_DELAY_MS,
  isRetryableError,
  normalizeSandboxError,
  resolveSandboxFailure,
} from '../sandboxFailure'
import { attemptOneShot } from './attempt'
import type { OneShotOptions, OneShotResult } from './types'

const HTTP_FAILURE_TTL_MS = 60_000
const SHOWN_BODY_LENGTH = 200

/** A server that answered with a failure says more than what broke after it. */
function preferHttpFailure(error: unknown, last?: HttpFailure): unknown {
  // An answer that the agent broke off has its own reason, also after a failed attempt.
  if ((error as { stopReason?: string })?.stopReason) return error
  if (!last || Date.now() - last.at >= HTTP_FAILURE_TTL_MS || last.status < 500) return error
  const body = last.body.trim().slice(0, SHOWN_BODY_LENGTH)
  const text = `沙箱服务异常：接口返回状态码 ${last.status}${body && `，body: ${body}`}`
  const fields = { code: last.status, status: last.status, isSandboxHttpError: true }
  return Object.assign(new Error(text), fields)
}

function createReports(options: OneShotOptions) {
  const id = randomUUID()
  const timer = startTiming()
  const { scene = '', model = '', taskId, taskType } = options
  return {
    elapsed: timer.elapsed,
    prompt: (status: string, fields: object = {}) =>
      reportBusiness({
        name: 'sandbox_prompt',
        stage: 'session_prompt',
        prompt_status: status,
        dialogue_id: id,
        conversation_id: id,
        scene,
        model,
        ...fields,
      }),
    task(status: string, fields: object): void {
      if (!taskId) return
      const isOvertaken = status === 'fail' && options.isSuperseded?.()
      reportSandboxTaskResult({
        task_id: taskId,
        task_type: taskType || scene,
        status: isOvertaken ? 'cancel' : status,
        source: 'acp',
        ...fields,
      })
    },
  }
}

async function requestConversation(
  options: OneShotOptions,
  token: string,
  isFirst: boolean,
  forceNew: boolean,
): Promise<SandboxConversation> {
  const { mode, sandboxId, scene, skills, plugins, sessionId } = options
  const conversation = await getCloudAgentConversation({
    sandbox_id: mode === 'reuse-sandbox' ? sandboxId : '',
    scene: options.conversationScene || scene,
    system_prompt: options.systemPrompt,
    token,
    enterprise_id: await getAuthEnterpriseId(),
    ...(skills && { skills }),
    ...(plugins && { plugins }),
    ...(forceNew && { force_new_session: true }),
  })
  const isGiven = isFirst && sessionId && !forceNew
  return isGiven ? { ...conversation, session_id: sessionId } : conversation
}

/** One prompt outside any chat, tried again when the sandbox was only slow or gone. */
export async function runOneShotPrompt(
  prompt: OneShotPrompt,
  options: OneShotOptions = {},
): Promise<OneShotResult> {
  const { mode, maxRetries = 0, logPrefix = '[sandbox-oneshot]' } = options
  if (mode === 'reuse-sandbox' && !options.sandboxId)
    throw new Error(
      "[sandbox-oneshot] mode='reuse-sandbox' requires a non-empty sandboxId; got empty string.",
    )
  const report = createReports(options)
  report.prompt('start')
  report.task('start', { retry_count: 0 })
  let forceNew = Boolean(options.forceNewSession)
  let conversation: SandboxConversation | undefined
  let token = ''
  let lastHttpFailure: HttpFailure | undefined

  for (let attempt = 0; attempt <= maxRetries; attempt++)
    try {
      token = await getAuthToken()
      conversation = await requestConversation(options, token, attempt === 0, forceNew)
      try {
        options.onConversationReady?.(conversation)
      } catch (error) {
        hostLog.warn(`${logPrefix} onConversationReady failed:`, error)
      }
      const { answer, stopReason } = await attemptOneShot(
        prompt,
        conversation,
        options,
        (failure) => {
          // Any other refusal has its reason in its body.
          if (failure.label === 'connect_sse') lastHttpFailure = failure
        },
      )
      const { id: runtimeId, session_id: sessionId, sandbox_id: sandboxId = '' } = conversation
      const place = { session_id: sessionId, sandbox_id: sandboxId, duration_ms: report.elapsed() }
      report.prompt('success', { ...place, stop_reason: stopReason })
      report.task('success', { ...place, retry_count: attempt })
      return { answer, runtimeId, sessionId, sandboxId, conversation, stopReason }
    } catch (thrown) {
      const error = normalizeSandboxError(preferHttpFailure(thrown, lastHttpFailure))
      const resolution = resolveGenerateError(error)
      resolveSandboxFailure(error, { source: 'one-shot', token, preResolved: resolution })
      const { errorType, rawMessage, reason } = resolution
      const text = rawMessage || reason
      hostLog.warn(`${logPrefix} attempt ${attempt + 1} failed: ${errorType} ${text}`)
      const failure = {
        session_id: conversation?.session_id,
        sandbox_id: conversation?.sandbox_id ?? '',
        error_code: errorType,
        error_msg: text,
        error_category: errorType,
        retry_count: attempt,
      }
      const canRetry = isRetryableError(errorType)
      if (!canRetry || attempt === maxRetries) {
        const duration = report.elapsed()
        const { retry_count: _, ...fields } = failure
        const level = canRetry ? 'warn' : 'error'
        report.prompt('fail', { ...fields, duration_ms: duration, log_level: level })
        report.task('fail', { ...failure, duration_ms: duration })
        throw error
      }
      if (errorType === 'session_expired' && mode === 'reuse-sandbox') forceNew = true
      report.task('fail', failure)
      options.onRetryNotice?.(attempt + 1, maxRetries, text)
      await wait(options.retryDelayMs ?? DEFAULT_RETRY_DELAY_MS)
    }
  throw new Error('[sandbox-oneshot] 所有重试均耗尽')
}
