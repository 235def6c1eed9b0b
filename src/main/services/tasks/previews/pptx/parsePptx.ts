/*
 * Turns a presentation into an outline of titles, bullets, notes and pictures. `parsePptx` opens
 * the package once; `slidesOf` then walks the slides in order, taking texts from `paragraphsOf`
 * and pictures from `imagesOf`. One budget is shared by all slides and used up as they are read,
 * so earlier slides are served first. Errors on the way become a refusal with a message.
 */
import { stat } from 'node:fs/promises'
import path from 'node:path'
import { resolveTarget } from '../../../../../files/office/relationships'
import { SLIDES, slidesIn } from '../../../../../files/office/slidesIn'
import { withZipParts } from '../../../../../files/office/zipParts'
import type { ZipParts } from '../../../../../files/office/zipParts'
import type { PptxImage, PptxPreview, PptxSlide } from '../../../../../shared/hostServices'
import { kindOf } from '../fileKinds'
import { toDataUrl } from '../readTaskFile'
import { paragraphsOf } from './paragraphsOf'

const MB = 1024 * 1024
const PACKAGE_MAX_BYTES = 100 * MB
const MAX_IMAGES = 200
const IMAGES_MAX_BYTES = 40 * MB
const THUMBNAIL_MAX_BYTES = 4 * MB
const WHOLE_FILE_MAX_BYTES = 40 * MB
/** Of a picture's bytes, as text. */
const TEXT_GROWTH = 1.4

const refused = (error: string): PptxPreview => ({ success: false, error })

/** How much a package's pictures may still take. */
interface Budget {
  images: number
  bytes: number
}

function imageTypeOf(part: string): string | undefined {
  const found = kindOf(path.extname(part).toLowerCase())
  return found?.kind === 'image' && found.mime !== 'image/x-icon' ? found.mime : undefined
}

async function imagesOf(
  xml: string,
  targets: Map<string, string>,
  parts: ZipParts,
  budget: Budget,
): Promise<PptxImage[]> {
  const images: PptxImage[] = []
  // A set, so that a picture used twice on a slide is read and paid for once.
  const ids = new Set([...xml.matchAll(/\br:(?:embed|link)="([^"]*)"/g)].map(([, id]) => id!))
  for (const id of ids) {
    const target = targets.get(id)
    // An unknown id gives an empty part name, which has no image type and is skipped below.
    const part = target ? resolveTarget(SLIDES, target) : ''
    const mime = imageTypeOf(part)
    if (!mime || parts.sizeOf(part) === 0) continue
    // Base64 makes 4 characters of 3 bytes, and the factor 1.4 leaves a little over. A picture of
    // 30 MiB costs 42 MiB and so exceeds the whole budget.
    const cost = Math.ceil(parts.sizeOf(part) * TEXT_GROWTH)
    // Ends this slide's pictures only. Nothing has been deducted for the one that didn't fit, so a
    // later slide can still use what is left.
    if (budget.images === 0 || cost > budget.bytes) break
    budget.images--
    budget.bytes -= cost
    const dataUrl = `data:${mime};base64,${await parts.readBase64(part)}`
    images.push({ mime, dataUrl, name: path.posix.basename(part) })
  }
  return images
}

async function slidesOf(parts: ZipParts): Promise<PptxSlide[]> {
  const budget = { images: MAX_IMAGES, bytes: IMAGES_MAX_BYTES }
  const slides: PptxSlide[] = []
  let index = 0
  for await (const { xml, targets, notes } of slidesIn(parts)) {
    // Counted before empty slides are skipped, so that the others keep their place: with the
    // second one empty, the third is still number 3.
    index++
    if (!xml) continue
    // The first paragraph with text serves as the title, whatever its role on the slide.
    const [title = '', ...bullets] = paragraphsOf(xml)
    const images = await imagesOf(xml, targets, parts, budget)
    slides.push({ index, title, bullets, images, notes: paragraphsOf(notes).join('\n') })
  }
  return slides
}

async function thumbnailOf(parts: ZipParts): Promise<string | undefined> {
  // A part of size 0 is passed over, so the second name gets its turn.
  const part = ['docProps/thumbnail.jpeg', 'docProps/thumbnail.jpg'].find((name) =>
    parts.sizeOf(name),
  )
  return part && parts.sizeOf(part) < THUMBNAIL_MAX_BYTES
    ? `data:image/jpeg;base64,${await parts.readBase64(part)}`
    : undefined
}

/** The slides of a presentation as an outline, with their pictures and notes. */
export async function parsePptx(file: string): Promise<PptxPreview> {
  try {
    const { size } = await stat(file)
    if (size > PACKAGE_MAX_BYTES) return refused('文件过大（>100MB），无法预览')
    const { slides, thumbnail } = await withZipParts(file, async (parts) => ({
      slides: await slidesOf(parts),
      thumbnail: await thumbnailOf(parts),
    }))
    if (slides.length === 0) return refused('未识别到任何幻灯片（可能是受保护或格式损坏的 pptx）')
    // The file itself is an extra: when it is too large or can't be read, the outline is returned
    // without it.
    const fileDataUrl =
      size < WHOLE_FILE_MAX_BYTES
        ? await toDataUrl(file, kindOf('.pptx')!.mime!).catch(() => undefined)
        : undefined
    return { success: true, name: path.basename(file), size, slides, thumbnail, fileDataUrl }
  } catch (error) {
    return refused(`解析 pptx 失败: ${(error as Error).message}`)
  }
}
