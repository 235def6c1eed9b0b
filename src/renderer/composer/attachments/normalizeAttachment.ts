import { t } from '../../i18n'
import { blobToDataUrl } from '../../backend/dataUrls'
import { imageToPng, svgToPng } from './drawAsPng'
import { ensureFileExt } from './fileNames'
import { getFileExt, needsNoConversion, refusalOfFormat } from './uploadFileTypes'

export const MAX_IMAGE_SIZE = 10 * 1024 * 1024
export const MAX_ATTACHMENT_SIZE = 50 * 1024 * 1024

export interface AttachmentRules {
  /** Files of a task on this machine may be of any kind. */
  localTask?: boolean
}

/** A file in the form that every later step accepts. */
export interface NormalizedAttachment {
  displayName: string
  uploadName: string
  dataUrl: string
  mediaType: string
  size: number
  isImage: boolean
}

const isSvgFile = ({ name, type }: File) => type === 'image/svg+xml' || /\.svg$/i.test(name)
const isImageFile = (file: File) => isSvgFile(file) || file.type.startsWith('image/')

/** Why a file can't be attached, in words for the user. */
export function precheckAttachment(file: File, rules: AttachmentRules = {}): string | undefined {
  const { name, type, size } = file
  const refusal = rules.localTask ? undefined : refusalOfFormat(name, type)
  if (refusal) return refusal
  // Neither host nor storage takes one, and with it they would refuse the whole message.
  if (size === 0) return t('chat.attachment.empty', { name })
  const limit = isImageFile(file) ? MAX_IMAGE_SIZE : MAX_ATTACHMENT_SIZE
  return size > limit
    ? t('chat.attachment.tooLarge', { name, limit: `${limit / 1024 / 1024}MB` })
    : undefined
}

/** The picture as PNG, where it is in a format that the storage doesn't take. */
async function redraw(file: File): Promise<Blob | undefined> {
  if (isSvgFile(file)) return svgToPng(file)
  const extension = getFileExt(file.name)
  if (!file.type.startsWith('image/') || !extension || needsNoConversion(extension)) return file
  const address = URL.createObjectURL(file)
  // What the page can't draw goes as it came.
  const png = await imageToPng(address).finally(() => URL.revokeObjectURL(address))
  return png ?? file
}

/** The file as the storage takes it: complete in its name, and redrawn where need be. Fails with a text for the user. */
export async function normalizeFileForVamboUpload(
  file: File,
  rules?: AttachmentRules,
): Promise<File> {
  const refusal = precheckAttachment(file, rules)
  if (refusal) throw new Error(refusal)
  const { name } = file
  const isImage = isImageFile(file)
  const content = await redraw(file)
  if (!content) throw new Error(t('chat.attachment.unreadableDrawing', { name }))
  const type = content.type || (isImage ? 'image/png' : 'application/octet-stream')
  const ownName = content === file ? name : name.replace(/\.[^.]*$/, '') + '.png'
  return new File([content], ensureFileExt(ownName, type, isImage), { type })
}

/** The same with its content at hand. */
export async function normalizeAttachment(
  file: File,
  rules?: AttachmentRules,
): Promise<NormalizedAttachment> {
  const { name } = file
  const whole = await normalizeFileForVamboUpload(file, rules)
  const dataUrl = await blobToDataUrl(whole).catch((error: Error) => {
    throw new Error(t('chat.attachment.readFailed', { name, reason: error.message }))
  })
  return {
    displayName: name,
    uploadName: whole.name,
    dataUrl,
    mediaType: whole.type,
    size: whole.size,
    isImage: isImageFile(file),
  }
}
