/*
 * Turns the bytes of a picture into a file and an extension that the storage takes. The type is
 * read from the first bytes, and the extension in the path counts only when these tell nothing.
 * Types that are stored as they are pass through; others are drawn anew as PNG.
 */
import {
  detectImageMediaTypeBySignature,
  IMAGE_SIGNATURE_BYTES,
} from '../../../../shared/imageSignature'
import { IMAGE_TYPES } from '../../../../shared/mediaTypes'
import { blobToDataUrl, dataUrlToFile } from '../../../backend/dataUrls'
import { imageToPng, svgToPng } from '../../../composer/attachments/drawAsPng'

/** What the storage takes as it is. */
const STORED_AS: Record<string, string | undefined> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/bmp': 'bmp',
}
const STORED_EXTENSIONS = ['jpg', 'jpeg', 'png', 'bmp']

async function typeByContent(file: Blob): Promise<string | undefined> {
  const start = await file.slice(0, IMAGE_SIGNATURE_BYTES).arrayBuffer()
  return detectImageMediaTypeBySignature(new Uint8Array(start))
}

const drawAsPng = async (file: Blob, type: string): Promise<Blob | undefined> =>
  type === IMAGE_TYPES.svg ? svgToPng(file) : imageToPng(await blobToDataUrl(file))

/** A picture as the storage takes it, redrawn where it must be; its content counts more than its name. */
export async function toStoredForm(
  base64: string,
  path: string,
): Promise<{ file: Blob; extension: string }> {
  // Query and fragment are cut off first, so `images/a.webp?v=2` gives `webp`. A name without a
  // dot counts as `png`.
  const ownExtension = /\.([^./\\]*)$/.exec(path.split(/[?#]/)[0]!)?.[1]?.toLowerCase() ?? 'png'
  const ownType = (IMAGE_TYPES as Record<string, string | undefined>)[ownExtension]
  const bytes = dataUrlToFile(base64, '', '')
  const detected = await typeByContent(bytes)
  const type = detected ?? ownType ?? ''
  const file = new Blob([bytes], { type })
  // A detected type decides alone, even if the name has an extension from the list: WebP bytes
  // called `a.png` are still redrawn.
  const stored = detected
    ? STORED_AS[detected]
    : STORED_EXTENSIONS.find((extension) => extension === ownExtension)
  if (stored) return { file, extension: stored }
  // A drawing that fails doesn't reject; the original bytes are handed on instead.
  const png = type ? await drawAsPng(file, type).catch(() => undefined) : undefined
  return { file: png ?? file, extension: 'png' }
}
