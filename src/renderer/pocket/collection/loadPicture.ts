import type { InspirationImage } from '../types'

/** A picture whose shape is known, so that nothing moves once it is shown. */
export interface PocketPicture extends InspirationImage {
  /** Height by width. */
  ratio: number
  isBroken?: boolean
}

/** A picture that takes longer is shown as a square, and comes when it comes. */
const PATIENCE_MS = 5000

const measure = (address: string) =>
  new Promise<number>((resolve, reject) => {
    const picture = new Image()
    picture.addEventListener('load', () =>
      resolve(picture.naturalHeight / picture.naturalWidth || 1),
    )
    picture.addEventListener('error', reject)
    picture.src = address
    setTimeout(() => resolve(1), PATIENCE_MS)
  })

/** Addresses run out: `renew` is asked once for a fresh one. */
export async function loadPicture(
  image: InspirationImage,
  renew: (id: number) => Promise<string | undefined>,
): Promise<PocketPicture> {
  try {
    return { ...image, ratio: await measure(image.image_url) }
  } catch {
    const image_url = await renew(image.image_id)
    const ratio =
      image_url && image_url !== image.image_url && (await measure(image_url).catch(() => 0))
    return ratio ? { ...image, image_url, ratio } : { ...image, ratio: 1, isBroken: true }
  }
}
