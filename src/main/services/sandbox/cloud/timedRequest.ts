/*
 * Sends one fetch that is aborted if no response head arrives within the limit. Apart from
 * 'message' requests, the duration is reported as success, timeout or fail. A status of 400 or
 * more still resolves with the response, after onHttpError was given a shortened copy of the body;
 * only a failed or aborted fetch rejects.
 */
import { hostLog } from '../../log/hostLog'
import { reportBusiness } from '../../report'
import type { RequestPurpose } from './agentConnection'

/** Until the response head arrives; the body of an event stream stays open. */
const HEAD_LIMIT_MS = 10_000
const BODY_MAX_LENGTH = 2_048

const STAGES: Partial<Record<RequestPurpose, string>> = {
  'session/load': 'session_load',
  'session/new': 'session_new',
}

export interface HttpFailure {
  at: number
  status: number
  body: string
  label: string
}

interface TimedRequestOptions {
  purpose: RequestPurpose
  sandboxId: string
  onHttpError(failure: HttpFailure): void
  limitMs?: number
}

/** A request to the agent with a limit on its response head, reported with its duration. */
export async function timedRequest(
  url: string,
  init: RequestInit,
  options: TimedRequestOptions,
): Promise<Response> {
  const { purpose, sandboxId, onHttpError, limitMs = HEAD_LIMIT_MS } = options
  const started = Date.now()
  const abort = new AbortController()
  const tag = `[sessionService][${purpose}]`
  const timer = setTimeout(() => {
    hostLog.error(`${tag} HARD TIMEOUT after ${limitMs}ms`)
    const message = `${tag} timeout after ${limitMs}ms`
    abort.abort(Object.assign(new Error(message), { name: 'TimeoutError' }))
  }, limitMs)
  const report = (status: string, fields: object = {}) => {
    if (purpose === 'message') return
    reportBusiness({
      name: 'sandbox_connect_stage_duration',
      stage: STAGES[purpose] ?? purpose,
      status,
      duration_ms: Date.now() - started,
      sandbox_id: sandboxId,
      ...fields,
    })
  }
  try {
    // Either signal ends the fetch, and the caller's own one keeps working after the timer is
    // cleared.
    const signal = init.signal ? AbortSignal.any([abort.signal, init.signal]) : abort.signal
    const response = await fetch(url, { ...init, signal })
    // Success means that a head arrived, whatever its status.
    report('success')
    if (response.status >= 400) {
      // Reading a clone leaves the returned response's body unread for the caller; if reading
      // fails, the failure is passed on with an empty body.
      const body = await response
        .clone()
        .text()
        .catch(() => '')
      const { status } = response
      onHttpError({ at: Date.now(), status, body: body.slice(0, BODY_MAX_LENGTH), label: purpose })
    }
    return response
  } catch (error) {
    const { name, message } = error as Error
    const isTimeout = abort.signal.aborted || name === 'TimeoutError'
    report(isTimeout ? 'timeout' : 'fail', { error_msg: message || name || String(error) })
    throw error
  } finally {
    clearTimeout(timer)
  }
}
