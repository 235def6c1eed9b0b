import type { InspirationImage } from './types'

const URL_TYPE = 'pocket_img_url'
const ID_TYPE = 'pocket_img_id'

export function writePocketDrag(image: InspirationImage, data: DataTransfer | null): void {
  data?.setData(URL_TYPE, image.image_url)
  data?.setData(ID_TYPE, String(image.image_id))
}

/** While something is dragged its content can't be read, only its types. */
export const isPocketDrag = (data: DataTransfer | null): boolean =>
  data?.types.includes(URL_TYPE) ?? false

/**
 * Undefined for a drop of anything but a picture of the pocket. Any program may write these types:
 * an address that isn't on the web could name a file of the user.
 */
export function readPocketDrag(data: DataTransfer | null): InspirationImage | undefined {
  const image_url = data?.getData(URL_TYPE) ?? ''
  const image_id = Number(data?.getData(ID_TYPE))
  const isPicture = /^https?:\/\//i.test(image_url) && image_id > 0 && Number.isFinite(image_id)
  return isPicture ? { image_id, image_url } : undefined
}
