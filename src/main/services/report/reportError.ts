/*
 * Sends an error as a client event, with its category both in the message prefix and in the extra
 * fields.
 */
import type { ErrorReportPayload } from '../../../shared/reporting'
import { pruneEmpty } from './extraFields'
import { quietly } from './quietly'
import { reportClientEvent } from './reporter'

export const reportError = quietly((payload: ErrorReportPayload) => {
  const { category, message, stack, log_level: logLevel = 'error', ...fields } = payload
  // Any other log_level is sent as 'error', while the extra fields keep the given value.
  const level = logLevel === 'info' || logLevel === 'warn' ? logLevel : 'error'
  const ext = pruneEmpty({ error_category: category, log_level: logLevel, ...fields })
  reportClientEvent({ level, module: 'error', message: `[${category}] ${message}`, stack, ext })
})
