const EXTENSIONS: Record<string, string | undefined> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/jpg': 'jpg',
  'image/webp': 'webp',
  'image/gif': 'gif',
  'image/bmp': 'bmp',
  'application/pdf': 'pdf',
  'text/plain': 'txt',
  'application/zip': 'zip',
  'application/json': 'json',
}

/** The extension that belongs to a media type, whatever parameters it carries. */
export const extensionOf = (mediaType: string) =>
  EXTENSIONS[mediaType.split(';')[0]!.trim().toLowerCase()]

const hasFileExt = (name: string) => /[^]\.[A-Za-z0-9]{1,5}$/.test(name)

/** Storage and agent go by a file's extension. */
export function ensureFileExt(name: string, mediaType: string, isImage: boolean): string {
  const own = name.trim() || 'attachment'
  if (hasFileExt(own)) return own
  return `${own}.${extensionOf(mediaType) ?? (isImage ? 'png' : 'bin')}`
}
