import { actionOf } from './actions'
import type { TurnErrorDeps, TurnErrorDescriptor } from './types'

const PROVIDER_UNAVAILABLE_RE =
  /(?:^|\s)(5\d{2})\s+the\s+model\s+provider\s+is\s+temporarily\s+unavailable/i

/** Errors that an agent wrote into its answer as plain text. */
export function matchRawErrorText(
  t: TurnErrorDeps['t'],
  text = '',
): TurnErrorDescriptor | undefined {
  const status = PROVIDER_UNAVAILABLE_RE.exec(text.trim())?.[1]
  if (!status) return undefined
  return {
    message: t('chat.errors.modelUnavailable'),
    code: status,
    action: actionOf(t, 'retry'),
    error_category: 'internal_error',
    log_level: 'error',
  }
}
