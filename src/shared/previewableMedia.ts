/** Media types of what can be previewed; the page shows nothing else, and the host serves nothing else. */
export const PREVIEWABLE_EXT_MIME: Record<string, string | undefined> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
  '.gif': 'image/gif',
  '.svg': 'image/svg+xml',
  '.ico': 'image/x-icon',
  '.bmp': 'image/bmp',
  '.txt': 'text/plain',
  '.log': 'text/plain',
  '.md': 'text/markdown',
  '.markdown': 'text/markdown',
  '.json': 'application/json',
  '.html': 'text/html',
  '.htm': 'text/html',
  '.css': 'text/css',
  '.js': 'application/javascript',
  '.mjs': 'application/javascript',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.pdf': 'application/pdf',
  '.docx': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  '.doc': 'application/msword',
  '.xls': 'application/vnd.ms-excel',
  '.pptx': 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
  '.mov': 'video/quicktime',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.ogg': 'audio/ogg',
  '.m4a': 'audio/mp4',
  '.flac': 'audio/flac',
}

/** The host hands out no larger file of a workspace on this machine. */
export const LOCAL_FILE_MAX_BYTES = 32 * 1024 * 1024

/** By a name or address, whose query and fragment don't count. */
function mediaTypeOf(name: string): string | undefined {
  const extension = /[^/](\.[^./]+)$/.exec(name.trim().replace(/[?#].*$/s, ''))?.[1]?.toLowerCase()
  return extension && Object.hasOwn(PREVIEWABLE_EXT_MIME, extension)
    ? PREVIEWABLE_EXT_MIME[extension]
    : undefined
}

export const isPreviewableAttachment = (name: string) => mediaTypeOf(name) !== undefined

const HAS_EXTENSION = /\.[A-Za-z0-9]{1,10}$/

/** Whether a message shows this image small; a title without extension goes by its media type. */
export const isPreviewableImageAttachment = (name: string, mimeType = ''): boolean =>
  isPreviewableAttachment(name) || (!HAS_EXTENSION.test(name.trim()) && /^image\//i.test(mimeType))

/** The type of an image of which only the address is known. */
export function inferImageMediaTypeFromUrl(url: string): string | undefined {
  const type = mediaTypeOf(url)
  return type?.startsWith('image/') ? type : undefined
}
