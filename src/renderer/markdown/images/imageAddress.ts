import { decoded } from '../../../shared/decoded'

const EXT_MIME: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.bmp': 'image/bmp',
  '.svg': 'image/svg+xml',
}
const SCHEME_RE = /^[a-z][a-z0-9+.-]*:/i
const IMAGE_FILE_RE = /\.(?:png|jpe?g|gif|webp|bmp|svg|ico)$/i

const withoutQuery = (url: string) => url.split('?')[0]!.split('#')[0]!

/** The parser escapes paths, and agents put some in angle brackets. */
export function normalizeImageUrl(url: string | undefined): string {
  const trimmed = (url ?? '').trim()
  const isEscaped = !SCHEME_RE.test(trimmed) && /%[0-9a-f]{2}/i.test(trimmed)
  const address = isEscaped ? decoded(trimmed, decodeURI) : trimmed
  return /^<.*>$/s.test(address) ? address.slice(1, -1).trim() : address
}

export const isWorkspaceImagePath = (url: string): boolean =>
  !SCHEME_RE.test(url) && !url.startsWith('//') && IMAGE_FILE_RE.test(withoutQuery(url))

export function mimeFromPath(path: string): string {
  const file = withoutQuery(path)
  return EXT_MIME[file.slice(file.lastIndexOf('.')).toLowerCase()] ?? 'image/png'
}

export const isSvgData = (url: string): boolean => /^data:image\/svg\+xml/i.test(url)

export const isSvgUrl = (url: string): boolean =>
  isSvgData(url) || mimeFromPath(url) === 'image/svg+xml'

/** What the picture is called when it is saved. */
export function imageNameOf(url: string): string {
  if (/^(?:data|blob):/i.test(url)) return ''
  const name = withoutQuery(url).split('/').findLast(Boolean) ?? ''
  return decoded(name)
}
