import { ensureSignedUrl } from '../../../canvasData/assets/signedUrls'
import type { CanvasPlan } from '../plan/canvasPlan'

/** A slow picture counts as one of the usual shape. */
const PATIENCE_MS = 4_000

/** How much higher than wide a picture is; undefined when it can't be had in time. */
const shapeOf = (address: string) =>
  new Promise<number | undefined>((resolve) => {
    const image = new Image()
    const timer = setTimeout(resolve, PATIENCE_MS)
    const settle = (shape?: number) => {
      clearTimeout(timer)
      resolve(shape)
    }
    image.addEventListener('load', () => {
      // Some drawings have no width.
      const { naturalWidth, naturalHeight } = image
      settle(naturalWidth ? naturalHeight / naturalWidth : undefined)
    })
    image.addEventListener('error', () => settle())
    void ensureSignedUrl(address).then((signed) => (image.src = signed))
  })

/** A board shows pictures whole: upright ones would cover what lies below them. */
export async function measurePictures(plan: CanvasPlan): Promise<void> {
  const images = plan.modules.flatMap((module) => module.images)
  await Promise.all(
    images
      .filter(({ url }) => /^https?:/i.test(url))
      .map(async (image) => void (image.shape = await shapeOf(image.url))),
  )
}
