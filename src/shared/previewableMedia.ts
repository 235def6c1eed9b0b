import { FILM_TYPES, IMAGE_TYPES, mediaTypeOf as typeOf, SOUND_TYPES } from './mediaTypes'

const PREVIEWABLE = [
  ...Object.keys({ ...IMAGE_TYPES, ...FILM_TYPES, ...SOUND_TYPES }),
  ...'txt log md markdown json html htm css js mjs woff woff2 ttf'.split(' '),
  ...'pdf docx xlsx doc xls pptx'.split(' '),
]

/** Media types of what can be previewed; the page shows nothing else, and the host serves nothing else. */
export const PREVIEWABLE_EXT_MIME: Record<string, string | undefined> = Object.fromEntries(
  PREVIEWABLE.map((extension) => [`.${extension}`, typeOf(extension)]),
)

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
