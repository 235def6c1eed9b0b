/*
 * Settles the name, base64 text and media type under which an attachment is uploaded. The name
 * comes first, because its extension decides whether a picture is redrawn as PNG. Everything else
 * goes out with the bytes of its data URL, as does a picture for which no PNG comes back.
 */
import { extensionOfType } from '../../../shared/mediaTypes'
import { imageToPngDataUrl } from '../../composer/attachments/drawAsPng'
import { ensureFileExt } from '../../composer/attachments/fileNames'
import { needsNoConversion } from '../../composer/attachments/uploadFileTypes'
import type { ComposerAttachment } from '../../handOver/types'

const base64Of = (dataUrl: string) => dataUrl.slice(dataUrl.indexOf(',') + 1)

/** The name under which an attachment is stored. */
export function ensureAttachmentName(attachment: ComposerAttachment): string {
  const { uploadName, name, mediaType, dataUrl = '', type } = attachment
  if (uploadName?.trim()) return uploadName.trim()
  const ownType = /^data:([^;,]*)/.exec(dataUrl)?.[1] ?? ''
  // `find` hands back the media type itself, so the declared one wins over that of the data URL if
  // both have an extension.
  const known = [mediaType, ownType].find(extensionOfType) ?? ''
  return ensureFileExt(name, known, type === 'image')
}

/** Undefined for a picture that goes as it is. */
async function normalizeImageForVambo(dataUrl: string, uploadName: string) {
  const [, stem = '', extension] = /^(.+)\.([^.]*)$/.exec(uploadName) ?? []
  // ".jpg" doesn't match for lack of a stem, so it isn't converted either.
  if (!extension || needsNoConversion(extension.toLowerCase())) return undefined
  const png = await imageToPngDataUrl(dataUrl)
  return png ? { name: `${stem}.png`, base64: base64Of(png), mediaType: 'image/png' } : undefined
}

/** An attachment's bytes in the form in which they are uploaded. */
export async function toUpload(attachment: ComposerAttachment, dataUrl: string) {
  const name = ensureAttachmentName(attachment)
  const drawn =
    attachment.type === 'image' ? await normalizeImageForVambo(dataUrl, name) : undefined
  return drawn ?? { name, base64: base64Of(dataUrl), mediaType: attachment.mediaType }
}
