import { paintedAddress, pixelAddress } from '../../../shared/drawings/paintedAddress'
import { blobToDataUrl } from '../../backend/dataUrls'

/**
 * What a page may show of a drawing. Not `ok` for one that can't be read, or that takes too long to paint and
 * is replaced by a line.
 * @param width of the pixels that it is to become
 */
export async function fetchPicture(drawing: BlobPart, width?: number): Promise<Response> {
  const address = await blobToDataUrl(new Blob([drawing], { type: 'image/svg+xml' }))
  const shown = width ? pixelAddress(address, width) : paintedAddress(address)
  return fetch(shown).catch(() => Response.error())
}
