import { isContentRefusalText } from '../contentRefusal'
import { actionOf } from './actions'
import { getPreferredLongCtxModel } from './longContextModel'
import { matchRawErrorText } from './rawErrorText'
import { resolveRawReasonText, withoutStop } from './rawReason'
import { describeSandboxFailure, SANDBOX_ERROR_RE } from './sandboxFailure'
import { errorCodeOf, errorMessageOf, errorStatusOf } from './sources'
import type {
  ErrorAction,
  TurnErrorContext,
  TurnErrorDeps,
  TurnErrorDescriptor,
  TurnErrorHandler,
} from './types'

const SANDBOX_CODES = ['500', '502', '503', '504', '-32603']

function describeStopReason(
  deps: TurnErrorDeps,
  { stopReason = '', provider }: TurnErrorContext,
): TurnErrorDescriptor {
  const { t } = deps
  const unknown = { code: stopReason, error_category: 'unknown', log_level: 'error' } as const
  switch (stopReason) {
    case 'max_tokens': {
      const better = getPreferredLongCtxModel(deps, provider)
      const label = better && t('chat.errorAction.switchAndRetry', { model: better.modelName })
      return {
        message: t('chat.errors.maxTokens'),
        code: 'max_tokens',
        ...(better && { action: { type: 'switch_model', label: label!, ...better } }),
        error_category: 'max_tokens',
        log_level: 'warn',
      }
    }
    case 'internal_timeout':
      return {
        message: t('chat.errors.internalTimeout'),
        code: stopReason,
        action: actionOf(t, 'retry'),
        error_category: 'internal_error',
        log_level: 'warn',
      }
    case 'max_turn_requests':
      return { ...unknown, message: t('chat.errors.maxTurnRequests') }
    case 'refusal':
      return { ...unknown, message: t('chat.errors.refusedNoReason'), action: rebuild(t) }
    default:
      return { ...unknown, message: t('chat.errors.abnormalEnd', { reason: stopReason }) }
  }
}

const rebuild = (t: TurnErrorDeps['t']): ErrorAction => ({
  type: 'rebuild_sandbox',
  label: t('chat.errorAction.rebuild'),
})

/** What is left when no cause is known by name: raw texts, the sandbox, and how the turn ended. */
export function endHandlers(deps: TurnErrorDeps): TurnErrorHandler[] {
  const { t } = deps
  const rawErrorOf = ({ text, lastErrorMessage }: TurnErrorContext) =>
    matchRawErrorText(t, text) ?? matchRawErrorText(t, lastErrorMessage)
  return [
    {
      name: 'rawErrorText',
      strategy: 'replace',
      actionType: 'retry',
      match: (context) => !context.hasSubstantialContent && rawErrorOf(context) !== undefined,
      describe: (context) => rawErrorOf(context)!,
    },
    {
      name: 'sandbox',
      strategy: 'replace',
      match: (context) =>
        !context.hasSubstantialContent &&
        (SANDBOX_ERROR_RE.test(context.text ?? '') ||
          SANDBOX_ERROR_RE.test(errorMessageOf(context)) ||
          SANDBOX_CODES.includes(errorCodeOf(context) || errorStatusOf(context))),
      describe: (context) =>
        describeSandboxFailure(t, (context.text || errorMessageOf(context)).trim()),
    },
    {
      name: 'refusalPassthrough',
      strategy: 'replace',
      actionType: 'rebuild_sandbox',
      match: ({ stopReason, text, hasSubstantialContent }) =>
        stopReason === 'refusal' && Boolean(text) && !hasSubstantialContent,
      describe({ text = '' }) {
        const base = { code: 'refusal', log_level: 'warn' } as const
        if (!isContentRefusalText(text))
          return { ...base, message: text, action: rebuild(t), error_category: 'model_refusal' }
        const isPlain = text.includes('内容审核未通过')
        return {
          ...base,
          message: isPlain ? text : `${text}\n${t('chat.errors.contentReviewSuffix')}`,
          error_category: 'content_refusal',
        }
      },
    },
    {
      name: 'turnEndErrorDetail',
      strategy: 'append-if-empty',
      actionType: 'retry',
      match: ({ stopReason, lastErrorMessage }) =>
        stopReason === 'error' && resolveRawReasonText(lastErrorMessage) !== '',
      describe({ lastErrorMessage }) {
        const detail = withoutStop(resolveRawReasonText(lastErrorMessage))
        return {
          message: t('chat.errors.turnAborted', { detail }),
          code: 'error',
          action: actionOf(t, 'retry'),
          error_category: 'unknown',
          log_level: 'error',
        }
      },
    },
    {
      name: 'generic',
      strategy: 'append-if-empty',
      actionType: 'switch_model',
      match: ({ hasVisibleContent, stopReason }) =>
        !hasVisibleContent && Boolean(stopReason) && !/^(end_turn|cancelled)$/.test(stopReason!),
      describe: (context) => describeStopReason(deps, context),
    },
  ]
}
