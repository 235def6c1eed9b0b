/*
 * Reports an HTTP request as a client event, its level taken from status and error.
 */
import type { ReportLevel, RequestReportPayload } from '../../../shared/reporting'
import { pruneEmpty } from './extraFields'
import { quietly } from './quietly'
import { reportClientEvent } from './reporter'

/**
 * 401 is tested first, so it stays a warning even with an error set. A missing status counts as 0,
 * which is 'info' unless there is an error.
 */
function levelOf({ status = 0, error }: RequestReportPayload): ReportLevel {
  if (status === 401) return 'warn'
  return error || status >= 400 ? 'error' : 'info'
}

export const reportRequest = quietly((payload: RequestReportPayload) => {
  const { method, requestId, label, error, status } = payload
  // Queries carry tokens and names.
  const url = payload.url.split('?')[0]!
  const ext = pruneEmpty({ method, url, status, duration_ms: payload.duration_ms, label, error })
  const message = `${method} ${url}`
  reportClientEvent({ level: levelOf(payload), module: 'http', message, requestId, ext })
})
