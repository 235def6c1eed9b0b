import type { InspirationImage, InspirationImageDetail } from '../types'
import { request } from './inspirationRequest'

const IMAGES = '/zobrin/scrivell/v1/inspiration'
/** Pictures, among the kinds of things that a collection holds. */
const LIST_TYPE = 2

interface ImageQuery {
  page: number
  page_size: number
  /** What to search for. */
  key?: string
}

export async function listInspirationImages(query: ImageQuery) {
  const reply = await request.post({
    url: `${IMAGES}/list_image`,
    data: { ...query, list_type: LIST_TYPE },
  })
  const { data_list, total_count } = reply as {
    data_list?: InspirationImage[] | null
    total_count?: unknown
  }
  return { images: data_list ?? [], total: Number(total_count ?? NaN) }
}

/** Undefined when the backend knows no more of the picture. */
export async function getInspirationImageDetail(
  image_id: number,
): Promise<InspirationImageDetail | undefined> {
  const { data } = await request.get({ url: `${IMAGES}/detail_image`, params: { image_id } })
  return (data as InspirationImageDetail | null) ?? undefined
}
