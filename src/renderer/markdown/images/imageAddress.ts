import { pathOfLink, withoutPlace } from '../../../shared/artifactPaths'
import { decoded } from '../../../shared/decoded'
import { mediaTypeOf } from '../../../shared/mediaTypes'

const SCHEME_RE = /^[a-z][a-z0-9+.-]*:/i
const IMAGE_FILE_RE = /\.(?:png|jpe?g|gif|webp|bmp|svg|ico)$/i

/** The path of a workspace picture, any other address as it is. Agents put some in angle brackets. */
export function normalizeImageUrl(url = ''): string {
  const address = pathOfLink(url) ?? url.trim()
  return /^<.*>$/s.test(address) ? address.slice(1, -1).trim() : address
}

export const isWorkspaceImagePath = (url: string): boolean =>
  !SCHEME_RE.test(url) && !url.startsWith('//') && IMAGE_FILE_RE.test(withoutPlace(url))

export function mimeFromPath(path: string): string {
  const file = withoutPlace(path)
  const type = mediaTypeOf(file.slice(file.lastIndexOf('.')))
  return type.startsWith('image/') ? type : 'image/png'
}

export const isSvgData = (url: string): boolean => /^data:image\/svg\+xml/i.test(url)

export const isSvgUrl = (url: string): boolean =>
  isSvgData(url) || mimeFromPath(url) === 'image/svg+xml'

/** What the picture is called when it is saved. */
export function imageNameOf(url: string): string {
  if (/^(?:data|blob):/i.test(url)) return ''
  const name = withoutPlace(url).split('/').findLast(Boolean) ?? ''
  return decoded(name)
}
