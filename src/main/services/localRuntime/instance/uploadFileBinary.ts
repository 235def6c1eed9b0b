import type { UploadResult } from '../../../../shared/localRuntime'
import type { ZuvAddress } from '../wire/callZuvRpc'

const UPLOAD_TIMEOUT_MS = 120_000

export interface Upload {
  /** Of the runtime. */
  sessionId: string
  name: string
  bytes: Uint8Array
}

/** Gives a file to the runtime; a message names it by the receipt. */
export async function uploadFileBinary(
  { origin, cookie }: ZuvAddress,
  { sessionId, name, bytes }: Upload,
): Promise<{ receiptId: string }> {
  const query = new URLSearchParams({ sessionId, name })
  const response = await fetch(`${origin}/api/session/uploadFileBinary?${query}`, {
    method: 'POST',
    headers: { 'content-type': 'application/octet-stream', cookie, origin },
    body: bytes as BodyInit,
    signal: AbortSignal.timeout(UPLOAD_TIMEOUT_MS),
  })
  if (!response.ok) throw new Error(`uploadFileBinary 失败：HTTP ${response.status}`)
  const result = (await response.json()) as UploadResult
  if (!result.ok)
    throw new Error(result.error?.message || result.error?.code || 'uploadFileBinary 上传失败')
  if (!result.value?.receiptId) throw new Error('uploadFileBinary 响应缺少 receiptId')
  return result.value
}
