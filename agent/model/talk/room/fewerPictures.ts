import type { ImagePart, ModelMessage } from 'ai'
import { picturesIn, withoutPictures } from './withoutPictures'

/** The size is that of their base64. */
export interface PictureLoad {
  count: number
  size: number
}

/** What nearly every service takes in one request. */
const MOST: PictureLoad = { count: 20, size: 16_000_000 }
export const UNSEEN = 'the model cannot look at it, or at no more of them'
/** Left out far, and therefore seldom. */
const ROOMY = 0.5

const sizeOf = ({ image }: ImagePart): number => String(image).length

export function pictureLoad(messages: ModelMessage[]): PictureLoad {
  const pictures = messages.flatMap(picturesIn)
  return {
    count: pictures.length,
    size: pictures.reduce((sum, picture) => sum + sizeOf(picture), 0),
  }
}

/** The same conversation with its newest pictures; undefined when it has few enough. */
export function fewerPictures(
  messages: ModelMessage[],
  most = MOST,
  shareOfOld = ROOMY,
): ModelMessage[] | undefined {
  const { count, size } = pictureLoad(messages)
  if (count <= most.count && size <= most.size) return undefined
  const lastStep = messages.findLastIndex(({ role }) => role === 'assistant')
  const kept = new Set<ImagePart>()
  let keptSize = 0
  for (const [index, message] of [...messages.entries()].toReversed()) {
    const share = index > lastStep ? 1 : shareOfOld
    for (const picture of picturesIn(message).toReversed()) {
      const newSize = keptSize + sizeOf(picture)
      if (kept.size >= most.count * share || newSize > most.size * share) continue
      kept.add(picture)
      keptSize = newSize
    }
  }
  const isLeftOut = (picture: ImagePart) => !kept.has(picture)
  return messages.map((message) => withoutPictures(message, UNSEEN, isLeftOut))
}
