import type { ClipboardReadOptions } from '../../../shared/hostServices'

interface Item {
  size: number
  mediaType: string
}

const MIB = 1024 * 1024
const MAX_INLINE_BYTES = 50 * MIB
const MAX_INLINE_IMAGE_BYTES = 10 * MIB
const MAX_INLINE_IMAGE_TOTAL_BYTES = 30 * MIB

const PREVIEWABLE_IMAGE_TYPES = [
  'image/png',
  'image/jpeg',
  'image/webp',
  'image/gif',
  'image/bmp',
  'image/svg+xml',
]

/** Decides whose bytes travel to the page, over all files of one call. */
export function createInlineBudget({ withData, withImageData }: ClipboardReadOptions) {
  let spent = 0
  return {
    admits({ size, mediaType }: Item): boolean {
      if (size <= 0) return false
      if (withData) return size <= MAX_INLINE_BYTES
      if (!withImageData || !PREVIEWABLE_IMAGE_TYPES.includes(mediaType)) return false
      return size <= MAX_INLINE_IMAGE_BYTES && spent + size <= MAX_INLINE_IMAGE_TOTAL_BYTES
    },
    spend: ({ size }: Item) => void (spent += size),
  }
}
