import { blobToDataUrl } from '../../backend/dataUrls'
import { fetchPicture } from '../../markdown/drawings/fetchPicture'
import { fitSize, parseSvgSize } from './svgSize'

/** The longer side of a redrawn bitmap. */
const BITMAP_MAX_EDGE = 4096
/** For an SVG that names no size at all. */
const DEFAULT_SIZE = 1024

async function load(address: string): Promise<HTMLImageElement | undefined> {
  const image = new Image()
  image.src = address
  return image.decode().then(
    () => image,
    () => undefined,
  )
}

/** Encoded beside the page's own work, which a large picture would hold up. */
async function draw(image: HTMLImageElement, width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height)
  canvas.getContext('2d')?.drawImage(image, 0, 0, width, height)
  return canvas.convertToBlob({ type: 'image/png' }).catch(() => undefined)
}

/** Undefined when the page can't show the drawing. */
export async function svgToPng(file: Blob): Promise<Blob | undefined> {
  const size = parseSvgSize(await file.text())
  const unknown = { width: DEFAULT_SIZE, height: DEFAULT_SIZE }
  const picture = await fetchPicture(file, fitSize(size ?? unknown).width)
  if (!picture.ok) return undefined
  const address = URL.createObjectURL(await picture.blob())
  const image = await load(address).finally(() => URL.revokeObjectURL(address))
  if (!image) return undefined
  const natural = { width: image.naturalWidth, height: image.naturalHeight }
  const { width, height } = fitSize(size ?? (natural.width && natural.height ? natural : unknown))
  return draw(image, width, height)
}

/** Undefined when the page doesn't know the format. */
export async function imageToPng(address: string): Promise<Blob | undefined> {
  const image = await load(address)
  if (!image?.naturalWidth || !image.naturalHeight) return undefined
  const { naturalWidth, naturalHeight } = image
  const scale = Math.min(1, BITMAP_MAX_EDGE / Math.max(naturalWidth, naturalHeight))
  return draw(image, Math.round(naturalWidth * scale), Math.round(naturalHeight * scale))
}

/** For pictures that the storage does not take as they are. */
export async function imageToPngDataUrl(dataUrl: string): Promise<string | undefined> {
  const png = /^data:image\//i.test(dataUrl) ? await imageToPng(dataUrl) : undefined
  return png && blobToDataUrl(png)
}
