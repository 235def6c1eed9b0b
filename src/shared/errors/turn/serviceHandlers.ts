/*
 * Turns known causes of a failed chat turn into descriptors: a message, a code, a category, a log
 * level and often an action. A handler first matches the context and then describes it, reading
 * the same context a second time, so a change to what match accepts has to fit what describe
 * relies on. Most texts come from the translation function in deps, while the readers for answer,
 * report and thrown error are shared by the handlers. No handler keeps state between calls, but
 * the network one also asks whether the browser is offline right now.
 */
import { isContextLengthError } from '../contextLength'
import {
  isLocalServiceError,
  isLocalServiceErrorText,
  LOCAL_SERVICE_ERROR_CODE,
  LOCAL_SERVICE_ERROR_MESSAGE,
} from '../localService'
import { isLocalTurnStalledText } from '../localTurnStall'
import {
  isBrowserOffline,
  isNetworkError,
  isNetworkErrorText,
  NETWORK_ERROR_CODE,
  resolveNetworkErrorKind,
} from '../networkErrors'
import { extractRateLimitResetTime, RATE_LIMIT_RE } from '../rateLimitReset'
import {
  isSandboxReadonlyFsError,
  isSandboxReadonlyFsText,
  SANDBOX_READONLY_FS_CODE,
} from '../readonlySandbox'
import { actionOf } from './actions'
import { getPreferredLongCtxModel } from './longContextModel'
import { resolveQuotaReason, withoutStop } from './rawReason'
import {
  endedWell,
  errorCodeOf,
  errorMessageOf,
  errorStatusOf,
  inAnyText,
  pickQuotaRawText,
  pickTpmRawText,
  textsOf,
} from './sources'
import type { TurnErrorContext, TurnErrorDeps, TurnErrorHandler } from './types'

/**
 * The first half needs a number, as in "tool/result at seq 12 requires toolCallId"; the second
 * finds the longer wording without one.
 */
const SESSION_CORRUPT_RE =
  /tool\/result at seq \d+ requires toolCallId|requires toolCallId matching its tool source/i
/** As the system says it, and as the host does. */
const FULL_DISK_RE = /\b(?:ENOSPC|EDQUOT)\b|^磁盘空间不足/
/** For a folder that is made with those around it, Node.js has another word. */
const READONLY_DISK_RE = /\b(?:EROFS|EACCES|EPERM): |\bENOENT: .*, mkdir /
/**
 * Has no g flag, as inAnyText tests it against several texts and a kept position would make it
 * skip matches.
 */
const MODEL_IMAGE_UNSUPPORTED_RE = /does not support image input|不支持图片输入/i
/**
 * Takes straight and curly quotes: model "abc-1" gives abc-1.
 */
const QUOTED_MODEL_RE = /model\s*["'“]([^"'”]+)["'”]/i

/** What keeps a task on this machine from being written down. */
function diskFailureIn({ lastErrorMessage, ...context }: TurnErrorContext) {
  // The report goes before the thrown error, which is read only when the report is missing or
  // empty. The answer is left out, so one that merely talks about ENOSPC is not taken for a
  // failure.
  const reason = lastErrorMessage || errorMessageOf(context)
  // Asked first, so a reason that fits both patterns counts as a full disk.
  if (FULL_DISK_RE.test(reason)) return 'diskFull'
  return READONLY_DISK_RE.test(reason) ? 'diskReadonly' : undefined
}

/** Causes that are known by name; the order is the policy: a specific cause before a general one. */
export function serviceHandlers(deps: TurnErrorDeps): TurnErrorHandler[] {
  const { t } = deps
  // A function and not a value, so actionOf runs when a failure is described rather than when the
  // list is built.
  const retry = () => actionOf(t, 'retry')
  return [
    {
      name: 'sandboxBusy',
      strategy: 'replace',
      // Matches whatever the turn holds already, and the search in the texts minds upper and lower
      // case.
      match: (context) =>
        errorCodeOf(context) === 'SANDBOX_BUSY' || inAnyText(context, /SANDBOX_BUSY/),
      describe: () => ({
        message: t('chat.slots.limitReached'),
        code: 'SANDBOX_BUSY',
        error_category: 'chat_concurrency_limit',
        log_level: 'warn',
      }),
    },
    {
      name: 'sessionCorrupt',
      strategy: 'replace',
      match: (context) => inAnyText(context, SESSION_CORRUPT_RE),
      describe: () => ({
        message: t('chat.errors.sessionCorrupt'),
        code: 'SESSION_CORRUPT',
        error_category: 'internal_error',
        log_level: 'error',
      }),
    },
    {
      name: 'ownDisk',
      strategy: 'append-if-empty',
      // For other providers the same words fall through to the handlers below. The check for
      // undefined also protects describe, which builds its key from the result.
      match: (context) => context.provider === 'local' && diskFailureIn(context) !== undefined,
      // A reason with ENOSPC leads to the key chat.errors.diskFull, one with "EACCES: " to
      // chat.errors.diskReadonly.
      describe: (context) => ({
        message: t(`chat.errors.${diskFailureIn(context)}`),
        code: 'disk_error',
        action: retry(),
        error_category: 'internal_error',
        log_level: 'warn',
      }),
    },
    {
      name: 'readonlyFs',
      strategy: 'replace',
      actionType: 'rebuild_sandbox',
      ownsText: isSandboxReadonlyFsText,
      // This error would take the place of what the turn shows, so a turn with substantial content
      // is passed over.
      match: ({ hasSubstantialContent, text, lastErrorMessage, error }) =>
        !hasSubstantialContent &&
        (isSandboxReadonlyFsText(text) ||
          isSandboxReadonlyFsText(lastErrorMessage) ||
          isSandboxReadonlyFsError(error)),
      describe: () => ({
        message: t('chat.errors.sandboxReadonly'),
        code: SANDBOX_READONLY_FS_CODE,
        action: actionOf(t, 'rebuild_sandbox'),
        error_category: 'sandbox_readonly_fs',
        log_level: 'error',
      }),
    },
    {
      name: 'localService',
      strategy: 'replace',
      actionType: 'retry',
      ownsText: isLocalServiceErrorText,
      // Stands before the network handler, so a failure that fits both is described as one of the
      // local service.
      match: ({ hasSubstantialContent, text, lastErrorMessage, error }) =>
        !hasSubstantialContent &&
        (isLocalServiceErrorText(text) ||
          isLocalServiceErrorText(lastErrorMessage) ||
          isLocalServiceError(error)),
      // The message is a shared constant and does not go through t.
      describe: () => ({
        message: LOCAL_SERVICE_ERROR_MESSAGE,
        code: LOCAL_SERVICE_ERROR_CODE,
        action: retry(),
        error_category: 'internal_error',
        log_level: 'error',
      }),
    },
    {
      name: 'localTurnStalled',
      strategy: 'replace',
      actionType: 'retry',
      // Without a check for content: a stalled turn matches even when much of it is there.
      match: (context) => textsOf(context).some(isLocalTurnStalledText),
      describe: () => ({
        message: t('chat.errors.localTurnStalled'),
        code: 'LOCAL_TURN_STALLED',
        action: retry(),
        error_category: 'connection_closed',
        log_level: 'warn',
      }),
    },
    {
      name: 'network',
      strategy: 'replace',
      actionType: 'retry',
      // Matches in two ways: by the words of a text or error, or because the browser is offline
      // while the turn has not ended well.
      match(context) {
        const { hasSubstantialContent, text, lastErrorMessage, error } = context
        if (hasSubstantialContent) return false
        // An answer that came whole is no failure, whatever the network does now.
        const isCutOff = isBrowserOffline() && !endedWell(context)
        // Being offline is not enough by itself; there must also be an answer, a report or an
        // error. Offline with the answer "Hi" and no stop reason matches, but with end_turn only
        // the wording counts.
        return (
          (isCutOff && Boolean(text || lastErrorMessage || error)) ||
          isNetworkErrorText(text) ||
          isNetworkErrorText(lastErrorMessage) ||
          isNetworkError(error)
        )
      },
      // Being offline now outweighs the kind read from the text. Otherwise the first text present
      // decides, and an unknown kind, or no text at all, gives "generic".
      describe(context) {
        const known = resolveNetworkErrorKind(textsOf(context)[0]) ?? 'generic'
        return {
          message: t(`chat.errors.network.${isBrowserOffline() ? 'offline' : known}`),
          code: NETWORK_ERROR_CODE,
          action: retry(),
          error_category: 'connection_closed',
          log_level: 'warn',
        }
      },
    },
    {
      name: 'tpmLimit',
      // The content is mostly complete; only a closing request hit the limit.
      strategy: 'append-if-empty',
      actionType: 'retry',
      // Stands before rateLimit, so an error with code 429 whose text names TPM gets the message
      // about tokens.
      match: (context) => pickTpmRawText(context) !== undefined,
      describe(context) {
        // Can't be undefined here, because match has found the text in the same context.
        const raw = pickTpmRawText(context)!
        // Only numbers of four digits or more count: "limit 100000" gives 100000, while "limit
        // 500" gives none and leads to the plain message.
        const limit = (/阈值\s*(\d{4,})/.exec(raw) ?? /limit\s+(\d{4,})/i.exec(raw))?.[1]
        const base = limit
          ? t('chat.errors.tpmLimited', { limit })
          : t('chat.errors.tpmLimitedPlain')
        // Joined to the base with nothing between them, so any space has to come from the
        // translation.
        const after = context.hasSubstantialContent ? t('chat.errors.tpmLimitedAfterContent') : ''
        return {
          message: base + after,
          code: '429003',
          action: retry(),
          error_category: 'rate_limit',
          log_level: 'warn',
        }
      },
    },
    {
      name: 'rateLimit',
      strategy: 'replace',
      // Code and status are compared as strings, so 429 as a number matches too, but 429003 does
      // not.
      match: (context) =>
        !context.hasSubstantialContent &&
        (inAnyText(context, RATE_LIMIT_RE) ||
          errorCodeOf(context) === '429' ||
          errorStatusOf(context) === '429'),
      describe({ text, lastErrorMessage }) {
        const time = extractRateLimitResetTime(text || lastErrorMessage || '')
        // An empty time stays empty, which leaves the general message alone; trim removes spaces
        // at its ends.
        const reset = time && t('chat.errors.rateLimitedReset', { time })
        return {
          message: (t('chat.errors.rateLimited') + reset).trim(),
          code: '429',
          error_category: 'rate_limit',
          log_level: 'warn',
        }
      },
    },
    {
      name: 'quotaExhausted',
      strategy: 'replace',
      actionType: 'retry',
      // The pattern also finds quota words in an answer that ended well, see pickQuotaRawText.
      match: (context) => !context.hasSubstantialContent && pickQuotaRawText(context) !== undefined,
      describe(context) {
        const reason = resolveQuotaReason(pickQuotaRawText(context) ?? context.lastErrorMessage!)
        // Cuts at Chinese full stops, semicolons and line breaks, but not at ".", which may stand
        // inside a number. "额度已耗尽；请充值" gives two pieces.
        const pieces = reason.split(/[。；;\n]/).map((piece) => piece.trim())
        // The first piece that isn't blank, so a leading line break does no harm; a reason of
        // separators alone is taken whole.
        const brief = withoutStop(pieces.find(Boolean) ?? reason)
        return {
          message: t('chat.errors.quotaInsufficient', { brief }),
          code: '402',
          action: retry(),
          error_category: 'rate_limit',
          log_level: 'error',
        }
      },
    },
    {
      name: 'contextLength',
      strategy: 'replace',
      actionType: 'switch_model',
      // No error is at hand here, so the text is judged alone.
      ownsText: (text) => isContextLengthError(undefined, text),
      match: ({ error, text, hasSubstantialContent }) =>
        !hasSubstantialContent && isContextLengthError(error, text),
      describe(context) {
        // An error's own code is kept; 400 stands in when it has none. The const assertion keeps
        // category and level as literals, which the descriptor's type asks for.
        const base = {
          code: errorCodeOf(context) || '400',
          error_category: 'context_too_long',
          log_level: 'warn',
        } as const
        // Without a better model there is nothing to switch to, so the message comes without an
        // action, and local tasks get a wording of their own.
        const better = getPreferredLongCtxModel(deps, context.provider)
        if (!better) {
          const isLocal = context.provider === 'local'
          return { ...base, message: t(`chat.errors.contextTooLong${isLocal ? 'Local' : ''}`) }
        }
        const model = better.modelName
        // The label names the model, and the model's fields are spread into the action, so whoever
        // carries it out knows where to switch.
        const label = t('chat.errorAction.switchAndRetry', { model })
        return {
          ...base,
          message: t('chat.errors.contextTooLongSuggest', { model }),
          action: { type: 'switch_model', label, ...better },
        }
      },
    },
    {
      name: 'modelImageUnsupported',
      strategy: 'replace',
      match: (context) =>
        !context.hasSubstantialContent && inAnyText(context, MODEL_IMAGE_UNSUPPORTED_RE),
      describe(context) {
        // Looks for the name in the first text present only. When no name is quoted there, or it
        // is blank after trimming, the message does without.
        const model = QUOTED_MODEL_RE.exec(textsOf(context)[0] ?? '')?.[1]?.trim()
        return {
          message: model
            ? t('chat.errors.modelImageUnsupportedWithModel', { model })
            : t('chat.errors.modelImageUnsupported'),
          code: 'MODEL_DOES_NOT_SUPPORT_IMAGES',
          error_category: 'unknown',
          log_level: 'warn',
        }
      },
    },
  ]
}
