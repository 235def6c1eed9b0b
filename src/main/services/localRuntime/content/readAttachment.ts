/*
 * Fetches the bytes behind an attachment's address, from the address itself when it is base64
 * data, from the web, or from a local file. Local paths are resolved first and then held against
 * the session's folders. An address that is refused gives undefined, while a failed download or a
 * missing file throws, so the caller can tell the two apart.
 */
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { Readable } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { guardedFetch } from '../../http/guardedFetch'
import { isInsideRoot } from '../../system/insideRoot'
import { debugLog } from '../debugLog'
import { resolveLocalFilePath } from './attachmentAddress'
import type { ReadContext } from './attachmentAddress'

const DOWNLOAD_TIMEOUT_MS = 60_000
const MAX_DOWNLOAD_BYTES = 50 * 1024 * 1024

/** Only what lies in the session's own folders, wherever links lead. */
function isReadableAttachmentPath(
  file: string,
  { cwd, canvasId, canvasAssetsRoot }: ReadContext,
): boolean {
  // A canvas opens just its own folder: canvas 7 adds "7" below the assets root, and a task with 0
  // adds nothing.
  const roots = [cwd, ...(canvasId > 0 ? [path.join(canvasAssetsRoot, String(canvasId))] : [])]
  return path.isAbsolute(file) && roots.some((root) => isInsideRoot(root, file))
}

async function download(address: string): Promise<Buffer> {
  const signal = AbortSignal.timeout(DOWNLOAD_TIMEOUT_MS)
  const response = await guardedFetch(address, { signal })
  if (!response.ok || !response.body) throw new Error(`HTTP ${response.status}`)
  const chunks: Uint8Array[] = []
  let size = 0
  for await (const chunk of Readable.fromWeb(response.body as ReadableStream<Uint8Array>)) {
    // Counted as the chunks arrive, so a body that is too long is given up before the whole of it
    // is in memory.
    size += chunk.length
    if (size > MAX_DOWNLOAD_BYTES) throw new Error('文件超过 50 MB')
    chunks.push(chunk)
  }
  return Buffer.concat(chunks)
}

/** Undefined when the address leads to nothing that the session may read. */
export async function readAttachmentBytes(
  uri: string,
  context: ReadContext,
): Promise<Buffer | undefined> {
  // Data without any content doesn't match; it falls through to resolveLocalFilePath, which
  // answers undefined for it.
  const [, data] = /^data:[^;,]*;base64,(.+)$/s.exec(uri) ?? []
  if (data) return Buffer.from(data, 'base64')
  if (/^https?:\/\//i.test(uri)) return download(uri)
  const file = resolveLocalFilePath(uri, context)
  if (!file) {
    debugLog(`[readAttachmentBytes] 无法解析的附件地址 uri=${uri.slice(0, 160)}`)
    return undefined
  }
  if (!isReadableAttachmentPath(file, context)) {
    debugLog(`[readAttachmentBytes] 拒绝读取白名单外路径 path=${file.slice(0, 200)}`)
    return undefined
  }
  return readFile(file)
}
