import { paintedAddress } from '../../../shared/drawings/paintedAddress'
import { blobToDataUrl } from '../../backend/dataUrls'

/**
 * The picture of a drawing, or itself when it is plain. Not `ok` for one that can't be read, or that takes
 * too long to paint and is replaced by a line.
 */
export async function fetchPicture(drawing: BlobPart): Promise<Response> {
  const address = await blobToDataUrl(new Blob([drawing], { type: 'image/svg+xml' }))
  return fetch(paintedAddress(address)).catch(() => Response.error())
}
