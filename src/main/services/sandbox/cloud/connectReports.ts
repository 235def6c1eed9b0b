/*
 * Follows one attempt to open a session and turns its course into log events. The timer starts
 * when the reports are created, so that has to happen just before the opening. Requests move the
 * current stage along, answers are logged step by step, and the attempt ends in either `succeeded`
 * or `failed`, the latter also choosing the error that the caller throws on.
 */
import { randomUUID } from 'node:crypto'
import { SESSION_NOT_BOUND_CODE } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { reportBusiness, startTiming } from '../../report'
import type { ConnectInfo } from '../sessionClient'
import type { RequestPurpose } from './agentConnection'
import { toConnectFailure, toRpcError } from './connectErrors'
import type { ConnectPath } from './connectErrors'

/**
 * Empty strings fall through too, so an info without a sandbox id is logged under its endpoint,
 * and no info at all gives an empty string.
 */
export const sandboxOf = (info?: ConnectInfo) => info?.sandboxId || info?.dataEndpoint || ''

const STAGES: Partial<Record<RequestPurpose, string>> = {
  initialize: 'initialize',
  'session/new': 'session_new',
  'session/load': 'session_load',
}

/** What one attempt to open a session tells the log service, and what its caller learns of a failure. */
export function createConnectReports(info: ConnectInfo, path: ConnectPath, isQuiet: boolean) {
  const timer = startTiming()
  const session_attempt_id = randomUUID()
  const sandbox_id = sandboxOf(info)
  // The last stage requested. Purposes absent from `STAGES` leave it alone, so a failure of the
  // event stream, which is opened first, still counts as `initialize`.
  let stage = 'initialize'

  const total = (status: string, fields: object) =>
    reportBusiness({
      name: 'sandbox_connect_stage_duration',
      stage: path === 'connect' ? 'total_connect' : 'total_restore',
      status,
      duration_ms: timer.elapsed(),
      sandbox_id,
      ...fields,
    })

  function failedRestore(message: string, code: unknown): void {
    const isExpired =
      /session not bound|-32603/i.test(message) || Number(code) === SESSION_NOT_BOUND_CODE
    reportBusiness({
      name: 'sandbox_prompt',
      stage,
      prompt_status: 'fail',
      conversation_id: randomUUID(),
      error_code: String(code ?? 'restore_failed'),
      error_msg: message,
      sandbox_id,
      session_id: info.sessionId,
      error_category: isExpired ? 'session_expired' : 'sandbox_connect_fail',
      log_level: isExpired ? 'warn' : 'error',
    })
  }

  return {
    requested: (purpose: RequestPurpose) => void (stage = STAGES[purpose] ?? stage),
    answered: (purpose: RequestPurpose) =>
      reportBusiness({
        name: 'sandbox_prompt',
        stage: STAGES[purpose],
        prompt_status: 'success',
        sandbox_id,
        session_id: info.sessionId,
      }),
    historyTooLong: (captured: number) =>
      reportBusiness({
        name: 'sandbox_history_quiescence_timeout',
        sandbox_id,
        history_count: captured,
      }),
    succeeded: () => total('success', { session_attempt_id }),

    /** The error that the caller gets in place of what was thrown. */
    failed(thrown: unknown): Error {
      const { name, message = String(thrown), code } = thrown as Error & { code?: unknown }
      hostLog.warn(`[sessionService] ${path} failed: ${name} ${message}`)
      // A numeric code is treated as an rpc error and ends here: code -1 with "busy" is logged as
      // "rpc_error_-1: busy" and returned with `rpcCode` -1.
      if (typeof code === 'number') {
        total('fail', { error_msg: `rpc_error_${code}: ${message}` })
        return toRpcError(code, message, thrown)
      }
      const { error, timeoutCause } = toConnectFailure(thrown, path, timer.elapsed())
      if (timeoutCause)
        reportBusiness({
          name: 'sandbox_connect_timeout',
          timeout_type: path === 'connect' ? 'initialize_timeout' : 'load_history_timeout',
          sandbox_id,
          timeout_cause: timeoutCause,
        })
      // The log keeps the message as thrown, while the caller gets the reworded error.
      total('fail', { error_msg: message, session_attempt_id })
      // Quiet restores, made by a reconnect or ahead of a prompt, leave this event out.
      if (path === 'restore' && !isQuiet) failedRestore(message, code)
      return error
    },
  }
}

export type ConnectReports = ReturnType<typeof createConnectReports>
