import { t } from '../../i18n'

/** What the storage of cloud tasks takes; everything else it would refuse. */
const IMAGES = ['jpg', 'jpeg', 'png', 'bmp']
/** Redrawn as PNG before they go. */
const CONVERTIBLE = ['svg']
const DOCUMENTS = ['doc', 'docx', 'ppt', 'pptx', 'xls', 'xlsx', 'pdf', 'txt', 'md', 'zip']
const MEDIA = ['mp4', 'mov', 'avi', 'webm', 'mkv', 'flv', 'wmv', 'm4v', 'html', 'htm']
const SUPPORTED = [...IMAGES, ...CONVERTIBLE, ...DOCUMENTS, ...MEDIA]

/** Formats that no preview can read, and what to save them as. */
const LEGACY_OFFICE_EXT_TO_NEW: Record<string, string | undefined> = {
  ppt: 'pptx',
  doc: 'docx',
  xls: 'xlsx',
}

/** For file choosers. */
export const FILE_ACCEPT = SUPPORTED.map((extension) => `.${extension}`).join(',')

export const getFileExt = (name: string) => /[^]\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? ''

export const needsNoConversion = (extension: string) => IMAGES.includes(extension)

/** A file that was pasted may have no extension; then its type decides. */
function isSupportedUploadFile(name: string, mimeType: string): boolean {
  const extension = getFileExt(name)
  if (extension) return SUPPORTED.includes(extension)
  const [kind, subtype = ''] = mimeType.toLowerCase().split('/')
  return kind === 'image' && [...IMAGES, ...CONVERTIBLE].includes(subtype)
}

/** Why files of a format can't be attached, in words for the user. */
export function refusalOfFormat(name: string, mimeType = ''): string | undefined {
  if (!isSupportedUploadFile(name, mimeType))
    return t('chat.shell.input.unsupportedFormat', { name })
  const ext = getFileExt(name)
  const next = LEGACY_OFFICE_EXT_TO_NEW[ext]
  return next && t('chat.shell.input.legacyFormat', { ext, next })
}
