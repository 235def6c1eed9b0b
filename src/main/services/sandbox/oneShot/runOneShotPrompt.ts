/*
 * Runs a prompt to its end in a loop of attempts. Each attempt reads a token, asks for a
 * conversation, tells the caller about it and hands it to attemptOneShot. Whatever is thrown goes
 * to explainFailure, whose category decides between another attempt and giving up. Token,
 * conversation and last HTTP failure are shared between the attempts and the code that handles
 * their errors.
 */
import { setTimeout as wait } from 'node:timers/promises'
import type { OneShotPrompt } from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'
import { getAuthToken } from '../authReaders'
import type { SandboxConversation } from '../backend/types'
import type { HttpFailure } from '../cloud/timedRequest'
import { DEFAULT_RETRY_DELAY_MS, isRetryableError } from '../sandboxFailure'
import { attemptOneShot } from './attempt'
import { explainFailure } from './explainFailure'
import { createOneShotReports } from './reports'
import { requestConversation } from './requestConversation'
import type { OneShotOptions, OneShotResult } from './types'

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
  const report = createOneShotReports(options)
  report.started()
  let forceNew = Boolean(options.forceNewSession)
  // What is known of the last attempt also explains a failure before the next one has begun.
  let conversation: SandboxConversation | undefined
  let token = ''
  // Not cleared between attempts; explainFailure passes over it once it is 60 seconds old.
  let lastHttpFailure: HttpFailure | undefined

  function noteHttpFailure(failure: HttpFailure): void {
    // Any other refusal has its reason in its body.
    if (failure.label === 'connect_sse') lastHttpFailure = failure
  }

  async function run(attempt: number): Promise<OneShotResult> {
    token = await getAuthToken()
    conversation = await requestConversation(options, token, forceNew)
    // The caller's session id holds for the first attempt only. A retry uses the session that the
    // backend returned.
    if (attempt === 0 && options.sessionId && !forceNew)
      conversation = { ...conversation, session_id: options.sessionId }
    try {
      // An error thrown by the caller's callback is logged and does not cost an attempt.
      options.onConversationReady?.(conversation)
    } catch (error) {
      hostLog.warn(`${logPrefix} onConversationReady failed:`, error)
    }
    const result = await attemptOneShot(prompt, conversation, options, noteHttpFailure)
    report.succeeded(conversation, result.stopReason, attempt)
    const { id: runtimeId, session_id: sessionId, sandbox_id: sandboxId = '' } = conversation
    return { ...result, runtimeId, sessionId, sandboxId, conversation }
  }

  for (let attempt = 0; ; attempt++)
    try {
      return await run(attempt)
    } catch (thrown) {
      const { error, category, text } = explainFailure(thrown, token, lastHttpFailure)
      hostLog.warn(`${logPrefix} attempt ${attempt + 1} failed: ${category} ${text}`)
      const failure = { conversation, category, text, attempt }
      const canRetry = isRetryableError(category)
      // maxRetries counts the extra attempts: 2 allows attempts 0, 1 and 2, and the default 0
      // allows just one.
      if (!canRetry || attempt >= maxRetries) {
        report.failed(failure, canRetry ? 'warn' : 'error')
        throw error
      }
      // The next request then asks for a new session in the same named sandbox. The flag stays set
      // for all later attempts.
      if (category === 'session_expired' && mode === 'reuse-sandbox') forceNew = true
      report.stumbled(failure)
      // Counted from one for the caller: after the first failure with maxRetries 2 it gets 1 and
      // 2.
      options.onRetryNotice?.(attempt + 1, maxRetries, text)
      await wait(options.retryDelayMs ?? DEFAULT_RETRY_DELAY_MS)
    }
}
