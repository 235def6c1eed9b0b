/*
 * Reads a turn's failure from its context for those who match and describe errors. The small
 * readers give an empty string for what is missing, so callers can compare and test without checks
 * of their own. The two pickers return the raw text that shows a limit, and differ in how they
 * treat a turn that ended well.
 */
import { isNode } from '../errorNodes'
import type { TurnErrorContext } from './types'

export const errorMessageOf = ({ error }: TurnErrorContext): string =>
  isNode(error) && typeof error.message === 'string' ? error.message : ''

/**
 * A numeric code becomes a string, 429 turns into "429"; null and undefined become empty.
 */
export const errorCodeOf = ({ error }: TurnErrorContext): string =>
  isNode(error) ? String(error.code ?? '') : ''

export const errorStatusOf = ({ error }: TurnErrorContext): string =>
  isNode(error) ? String(error.status ?? '') : ''

/** The texts in which a failure may show, the answer first. */
export const textsOf = (context: TurnErrorContext): string[] =>
  [context.text, context.lastErrorMessage, errorMessageOf(context)].filter((text): text is string =>
    Boolean(text),
  )

/**
 * Patterns must not have the g or y flag: test would then go on from its last position in the next
 * text.
 */
export const inAnyText = (context: TurnErrorContext, pattern: RegExp): boolean =>
  textsOf(context).some((text) => pattern.test(text))

export const endedWell = ({ stopReason }: TurnErrorContext) =>
  stopReason === 'end_turn' || stopReason === 'cancelled'

const TPM_LIMIT_RE = /(?:429003|\bTPM\b|tokens?\s+per\s+minute|每分钟\s*Token)/i
const QUOTA_EXHAUSTED_RE =
  /(?:401008|permission_error|free\s*trial\s*quota|免费体验额度|额度已耗尽|postpaid\s*billing|quota\s*(?:exhausted|exceeded)|insufficient\s*balance|余额不足)/i

/**
 * The answer comes last here, unlike in textsOf, so a report that names the limit is preferred.
 */
export function pickTpmRawText(context: TurnErrorContext): string | undefined {
  if (endedWell(context)) return undefined
  const texts = [context.lastErrorMessage, errorMessageOf(context), context.text]
  return texts.find((text) => text && TPM_LIMIT_RE.test(text))
}

export function pickQuotaRawText(context: TurnErrorContext): string | undefined {
  // Asked before the stop reason, so a quota notice that arrives as the answer of a turn with
  // end_turn is still found.
  if (context.text && QUOTA_EXHAUSTED_RE.test(context.text)) return context.text
  if (endedWell(context)) return undefined
  const texts = [context.lastErrorMessage, errorMessageOf(context)]
  return texts.find((text) => text && QUOTA_EXHAUSTED_RE.test(text))
}
