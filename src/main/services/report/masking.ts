const MAX_MSG_LENGTH = 8_192

/**
 * A credential may hold every character of base64 and of web tokens. The backslash is there for
 * JSON inside JSON.
 */
const RULES: Array<[pattern: RegExp, replacement: string]> = [
  [/(access_token|refresh_token|id_token)["'=:\s\\]+[\w.\-+/=~]+/gi, '$1=***'],
  [/(Authorization["'=:\s\\]+)[\w.\-+/=~ ]+/gi, '$1***'],
  [/(?<!\d)(1[3-9]\d)\d{4}(\d{4})(?!\d)/g, '$1****$2'],
  [/(?<!\d)(\d{6})\d{8}(\d{3}[\dXx])(?!\d)/g, '$1********$2'],
]

export const sanitize = (text: string): string =>
  RULES.reduce((masked, [pattern, replacement]) => masked.replace(pattern, replacement), text)

/** Keeps the beginning and the end, where the sense of a long text mostly is. */
export function truncate(text: string, limit = MAX_MSG_LENGTH): string {
  if (text.length <= limit) return text
  const head = Math.floor(limit * 0.7)
  const tail = Math.floor(limit * 0.2)
  const left = text.length - head - tail
  return `${text.slice(0, head)}\n...[truncated ${left} chars]...\n${text.slice(-tail)}`
}

export const sanitizeAndTruncate = (text: string | undefined, limit?: number) =>
  text ? truncate(sanitize(text), limit) : ''

const PATH_REST = String.raw`[^\s"'\x60，。；：、（）()\[\]<>{}|]*`
const LOCAL_PATHS = [
  String.raw`~\/`,
  String.raw`\/(?:Users|home)\/`,
  String.raw`(?:\/private)?\/(?:var\/folders|tmp)\/`,
  String.raw`[A-Za-z]:\\Users\\`,
].map((start) => new RegExp(start + PATH_REST, 'g'))

export const stripLocalPaths = (text: string): string =>
  LOCAL_PATHS.reduce((stripped, pattern) => stripped.replace(pattern, '<local_path>'), text)
