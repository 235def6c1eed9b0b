import { IMAGE_TYPES } from '../../../shared/imageTypes'

/** The media type of a picture, as far as its address tells it. */
export function imageTypeOf(address: string): string | undefined {
  const extension = /\.(\w+)(?:[?#].*)?$/.exec(address)?.[1]?.toLowerCase() ?? ''
  return (IMAGE_TYPES as Record<string, string | undefined>)[extension]
}
