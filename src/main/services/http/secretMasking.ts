const SECRET_HEADERS = new Set(['authorization', 'token', 'cookie', 'proxy-authorization'])
const SECRET_NAMES = [
  'code',
  'state',
  'access_token',
  'refresh_token',
  'id_token',
  'token',
  'code_verifier',
  'phone_code',
  'email_code',
  'tmp_secret_key',
  'tmp_secret_id',
  'session_token',
  'ticket',
  'login_ticket',
  // Of addresses that open a private file.
  '[\\w-]*signature',
].join('|')

const IN_PAIRS = new RegExp(`(?<![\\w-])(${SECRET_NAMES})=([^&\\s"'}]+)`, 'gi')
/** A value that is cut off counts as well. */
const IN_JSON = new RegExp(`("(?:${SECRET_NAMES})"\\s*:\\s*")((?:[^"\\\\]+|\\\\.)*)`, 'gi')

const LOG_LIMIT = 800
/** Masking shortens a text, so somewhat more is looked at than shown; never all of a large one. */
const LOOKED_AT = 5

const mask = (value: string, shortest: number) =>
  value.length <= shortest ? '****' : `${value.slice(0, 4)}****${value.slice(-4)}`

export const maskSensitiveHeaders = (headers: Record<string, string>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      SECRET_HEADERS.has(name.toLowerCase()) ? mask(value, 12) : value,
    ]),
  )

/** For texts of a few lines, such as addresses. */
export const maskSecrets = (text: string): string =>
  text
    .replace(IN_PAIRS, (_, name: string, value: string) => `${name}=${mask(value, 8)}`)
    .replace(IN_JSON, (_, before: string, value: string) =>
      value ? before + mask(value, 8) : before,
    )

/** The beginning of a body or reply, masked before it is cut to its length. */
export function forLog(text: string, limit = LOG_LIMIT): string {
  const start = text.slice(0, limit * LOOKED_AT)
  const masked = maskSecrets(start)
  const isWhole = start.length === text.length && masked.length <= limit
  return isWhole ? masked : `${masked.slice(0, limit)}...(truncated)`
}
