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
const IN_JSON = new RegExp(`("(?:${SECRET_NAMES})"\\s*:\\s*")((?:[^"\\\\]|\\\\.)*)(")`, 'gi')

const LOG_LIMIT = 800

const mask = (value: string, shortest: number) =>
  value.length <= shortest ? '****' : `${value.slice(0, 4)}****${value.slice(-4)}`

export const maskSensitiveHeaders = (headers: Record<string, string>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name,
      SECRET_HEADERS.has(name.toLowerCase()) ? mask(value, 12) : value,
    ]),
  )

/** Bodies, replies and addresses; always masked whole, before anything is cut. */
export const maskSecrets = (text: string): string =>
  text
    .replace(IN_PAIRS, (_, name: string, value: string) => `${name}=${mask(value, 8)}`)
    .replace(IN_JSON, (_, before: string, value: string, after: string) => {
      return value ? before + mask(value, 8) + after : before + after
    })

export const truncateForLog = (text: string, limit = LOG_LIMIT): string =>
  text.length > limit ? `${text.slice(0, limit)}...(truncated)` : text

export const forLog = (text: string) => truncateForLog(maskSecrets(text))
