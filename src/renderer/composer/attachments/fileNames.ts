import { extensionOfType } from '../../../shared/mediaTypes'

const hasFileExt = (name: string) => /[^]\.[A-Za-z0-9]{1,5}$/.test(name)

/** Storage and agent go by a file's extension. */
export function ensureFileExt(name: string, mediaType: string, isImage: boolean): string {
  const own = name.trim() || 'attachment'
  if (hasFileExt(own)) return own
  return `${own}.${extensionOfType(mediaType) ?? (isImage ? 'png' : 'bin')}`
}
