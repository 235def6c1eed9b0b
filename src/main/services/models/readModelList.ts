import { once } from 'node:events'
import type { IncomingMessage, OutgoingHttpHeaders } from 'node:http'
import { messageOf } from '../../../shared/messageOf'
import { codeOf } from '../localRuntime/codedError'
import type { ModelNetwork } from './modelNetwork'

const TIMEOUT_MS = 15_000
const LARGEST_BODY = 4 * 1024 * 1024

/** Fails with a text for the user; follows no redirect, which could lead anywhere. */
export async function readModelList(
  network: ModelNetwork,
  url: URL,
  headers: OutgoingHttpHeaders,
  timeoutMs = TIMEOUT_MS,
): Promise<{ status: number; body: string }> {
  const signal = AbortSignal.timeout(timeoutMs)
  const late = `模型发现超时（${timeoutMs / 1000} 秒），请检查 Base URL 与网络`
  const failure = (text: string) => new Error(signal.aborted ? late : text)

  async function send(): Promise<IncomingMessage> {
    const request = network.request(url, { headers, signal })
    // What breaks after the answer has begun is told by the answer.
    request.on('error', () => {})
    request.end()
    const [response] = await once(request, 'response')
    return response
  }

  const response = await send().catch((error: unknown) => {
    throw failure(`模型发现请求失败：${messageOf(error) || codeOf(error)}`)
  })
  const chunks: Buffer[] = []
  let size = 0
  try {
    for await (const chunk of response) {
      chunks.push(chunk)
      size += chunk.length
      // Leaving the loop ends the request.
      if (size > LARGEST_BODY) break
    }
  } catch {
    throw failure('模型发现请求失败（网络中断）')
  }
  if (size > LARGEST_BODY) throw new Error('模型发现响应过大')
  return { status: response.statusCode ?? 0, body: Buffer.concat(chunks).toString() }
}
