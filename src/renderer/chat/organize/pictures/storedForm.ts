import {
  detectImageMediaTypeBySignature,
  IMAGE_SIGNATURE_BYTES,
} from '../../../../shared/imageSignature'
import { IMAGE_TYPES } from '../../../../shared/imageTypes'
import { blobToDataUrl, dataUrlToFile } from '../../../backend/dataUrls'
import { imageToPng, svgToPng } from '../../../composer/attachments/drawAsPng'

/** What the storage takes as it is. */
const STORED_AS: Record<string, string | undefined> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/bmp': 'bmp',
}
const STORED_EXTENSIONS = ['jpg', 'jpeg', 'png', 'bmp']

export interface StoredForm {
  base64: string
  extension: string
}

function typeByContent(base64: string): string | undefined {
  const start = atob(base64.slice(0, Math.ceil(IMAGE_SIGNATURE_BYTES / 3) * 4))
  return detectImageMediaTypeBySignature(Uint8Array.from(start, (byte) => byte.charCodeAt(0)))
}

async function drawAsPng(base64: string, type: string): Promise<string | undefined> {
  const address = `data:${type};base64,${base64}`
  const png =
    type === IMAGE_TYPES.svg
      ? await svgToPng(dataUrlToFile(address, 'drawing.svg', type))
      : await imageToPng(address)
  return png && (await blobToDataUrl(png)).split(',')[1]
}

/** A picture as the storage takes it, redrawn where it must be; its content counts more than its name. */
export async function toStoredForm(base64: string, path: string): Promise<StoredForm> {
  const ownExtension = /\.([^./\\]*)$/.exec(path.split(/[?#]/)[0]!)?.[1]?.toLowerCase() ?? 'png'
  const detected = typeByContent(base64)
  const stored = detected
    ? STORED_AS[detected]
    : STORED_EXTENSIONS.find((extension) => extension === ownExtension)
  if (stored) return { base64, extension: stored }
  const type = detected ?? (IMAGE_TYPES as Record<string, string | undefined>)[ownExtension]
  const png = type && (await drawAsPng(base64, type).catch(() => undefined))
  return { base64: png || base64, extension: 'png' }
}
