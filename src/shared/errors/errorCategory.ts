/*
 * Sorts a failure into a category with a log level, from a code and a message alone. The code is
 * trimmed and tried against anchored patterns; only when none fits are the message tests run, in
 * order, and the first hit supplies the row. A row takes its level from the shared table unless it
 * carries its own, and a failure that no row fits is unknown at level error. The code "refusal"
 * bypasses both lists.
 */
import { isContentRefusalText } from './contentRefusal'
import { isLocalServiceErrorText, LOCAL_SERVICE_ERROR_CODE } from './localService'
import { isNetworkErrorText, NETWORK_ERROR_CODE } from './networkErrors'
import { isSandboxReadonlyFsText, SANDBOX_READONLY_FS_CODE } from './readonlySandbox'

export type LogLevel = 'warn' | 'error'

/** "warn" is what the user can resolve alone, "error" what needs a change elsewhere. */
const ERROR_CATEGORY_LOG_LEVEL = {
  api_key_invalid: 'warn',
  rate_limit: 'warn',
  context_too_long: 'warn',
  max_tokens: 'warn',
  session_expired: 'warn',
  connection_closed: 'warn',
  content_refusal: 'warn',
  model_refusal: 'warn',
  no_product: 'warn',
  sandbox_connect_fail: 'error',
  sandbox_timeout: 'error',
  sandbox_readonly_fs: 'error',
  internal_error: 'error',
  unknown: 'error',
} as const satisfies Record<string, LogLevel>

/**
 * The added member has no entry in the level table, so a row can't name it and the resolver here
 * never returns it.
 */
export type ErrorCategory = keyof typeof ERROR_CATEGORY_LOG_LEVEL | 'chat_concurrency_limit'

export interface ClassifiedError {
  error_category: ErrorCategory
  log_level: LogLevel
}

/**
 * The third element overrides the level of the table: internal_timeout is an internal_error logged
 * as warn rather than error.
 */
type Row<T> = [test: T, category: keyof typeof ERROR_CATEGORY_LOG_LEVEL, level?: LogLevel]

/**
 * Both anchors matter: without them "5031" would count as a 5xx status, and "401" would be found
 * inside a longer code.
 */
const BY_CODE: Array<Row<RegExp>> = [
  [new RegExp(`^${SANDBOX_READONLY_FS_CODE}$`), 'sandbox_readonly_fs'],
  [new RegExp(`^${LOCAL_SERVICE_ERROR_CODE}$`), 'internal_error'],
  [new RegExp(`^${NETWORK_ERROR_CODE}$`), 'connection_closed'],
  [/^401$/, 'api_key_invalid'],
  [/^429$/, 'rate_limit'],
  [/^(-32603|session_not_bound)$/, 'session_expired'],
  [/^connection_closed$/, 'connection_closed'],
  [/^timeout$/, 'sandbox_timeout'],
  [/^max_tokens$/, 'max_tokens'],
  [/^internal_timeout$/, 'internal_error', 'warn'],
  [/^400$/, 'context_too_long'],
  [/^5\d{2}$/, 'sandbox_connect_fail'],
]

const matches = (pattern: RegExp) => (text: string) => pattern.test(text)

/** Local failures come before network ones, since theirs also read "fetch failed". */
const BY_MESSAGE: Array<Row<(text: string) => boolean>> = [
  [isSandboxReadonlyFsText, 'sandbox_readonly_fs'],
  [isLocalServiceErrorText, 'internal_error'],
  [isNetworkErrorText, 'connection_closed'],
  [matches(/session not bound|会话已失效/i), 'session_expired'],
  [
    matches(
      /connection (?:closed|not found)|连接已断开|连接提前关闭|failed to fetch|networkerror/i,
    ),
    'connection_closed',
  ],
  [matches(/401|authentication required|api key/i), 'api_key_invalid'],
  [matches(/429|频率限制|限流|rate\s*limit/i), 'rate_limit'],
  [matches(/400|input length too long|上下文.{0,10}(?:超|过)长/i), 'context_too_long'],
  [isContentRefusalText, 'content_refusal'],
  [matches(/timeout|超时/i), 'sandbox_timeout'],
]

const classified = <T>([, category, level]: Row<T>): ClassifiedError => ({
  error_category: category,
  log_level: level ?? ERROR_CATEGORY_LOG_LEVEL[category],
})

/** The category when nothing better is known than a code and a message; the code always wins. */
export function resolveErrorCategoryByCode(
  code?: string | null,
  message?: string | null,
): ClassifiedError {
  const [exact, text] = [(code ?? '').trim(), message ?? '']
  // This code needs the message to choose between two categories, which a single row can't do.
  if (exact === 'refusal')
    return {
      error_category: isContentRefusalText(text) ? 'content_refusal' : 'model_refusal',
      log_level: 'warn',
    }
  const row =
    BY_CODE.find(([pattern]) => pattern.test(exact)) ?? BY_MESSAGE.find(([test]) => test(text))
  return row ? classified<unknown>(row) : { error_category: 'unknown', log_level: 'error' }
}
