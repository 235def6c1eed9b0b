import { dataUrlToBytes } from '../legacy/dataUrls'
import { panel } from '../panel'
import type { PreviewState } from '../types'
import { fetchFile, readWhole } from './openText'

type Bytes = Uint8Array<ArrayBuffer>

/** A file's bytes, or nothing when it has more of them than can be shown. Rejects with the message to show. */
export async function readBytes(
  state: PreviewState,
  path: string,
  limit: number,
): Promise<Bytes | undefined> {
  if ((panel().lookupListedFile(state, path)?.size ?? 0) > limit) return undefined
  const response = await fetchFile(state, path)
  if (response) {
    if (Number(response.headers.get('content-length')) > limit) {
      await response.body!.cancel()
      return undefined
    }
    return new Uint8Array(await response.arrayBuffer())
  }
  const { dataUrl } = await readWhole(state, path)
  return dataUrlToBytes(dataUrl)
}
