import { detectImageMediaTypeBySignature } from '../../../../shared/imageSignature'
import { getCurrentToken } from '../../auth/signedIn'
import { getAppConfig } from '../../config/appConfig'
import { checkPublicUrl } from '../../http/outboundGuard'
import { followRedirects } from '../../http/redirects'
import { hostLog } from '../../log/hostLog'
import { isVamboSignedUrl, resignVamboUrl } from './resignVamboUrl'

const CACHE_MAX_ENTRIES = 200
const CACHE_MAX_LENGTH = 64 * 1024 * 1024
/** An answer may have no end, or unpack to gigabytes. */
const PICTURE_MAX_BYTES = 50 * 1024 * 1024

const dataUrlCache = new Map<string, string>()
let cachedLength = 0

function keep(url: string, dataUrl: string): void {
  cachedLength += dataUrl.length
  if (dataUrlCache.size >= CACHE_MAX_ENTRIES || cachedLength > CACHE_MAX_LENGTH) {
    dataUrlCache.clear()
    cachedLength = dataUrl.length
  }
  dataUrlCache.set(url, dataUrl)
}

/** The address stands in a page of the agent's, which may name anything; only the storage may be near. */
async function judge(url: string): Promise<void> {
  const storage = `${getAppConfig().storageUrl?.replace(/\/$/, '')}/`
  if (new URL(url).href.startsWith(storage)) return
  const check = await checkPublicUrl(url)
  if (!check.ok) throw new Error(check.reason)
}

async function readBody(body: ReadableStream<Uint8Array>): Promise<Buffer> {
  const parts: Uint8Array[] = []
  let size = 0
  const reader = body.getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    size += part.value.length
    if (size > PICTURE_MAX_BYTES) {
      await reader.cancel()
      throw new Error('The picture is too large')
    }
    parts.push(part.value)
  }
  return Buffer.concat(parts)
}

async function request(url: string): Promise<{ status: number; bytes: Buffer }> {
  try {
    await judge(url)
    const signal = AbortSignal.timeout(10_000)
    const response = await followRedirects({ url, method: 'GET', headers: {} }, judge, signal)
    return {
      status: response.status,
      bytes: response.body ? await readBody(response.body) : Buffer.alloc(0),
    }
  } catch (error) {
    hostLog.warn('[html-image]', (error as Error).message)
    return { status: 0, bytes: Buffer.alloc(0) }
  }
}

/** The picture as text, or an empty one when it can't be fetched. */
export async function downloadAsDataUrl(url: string): Promise<string> {
  const cached = dataUrlCache.get(url)
  if (cached) return cached
  // As the browser reads an attribute.
  let source = url.replaceAll('&amp;', '&')
  let answer = await request(source)
  if (answer.status === 403 && isVamboSignedUrl(source) && getCurrentToken()) {
    const resigned = await resignVamboUrl(source)
    if (resigned && resigned !== source) answer = await request((source = resigned))
  }
  // Anything else would tell the page what it may not read itself.
  const type = detectImageMediaTypeBySignature(answer.bytes)
  if (answer.status < 200 || answer.status > 299 || !type) return ''
  const dataUrl = `data:${type};base64,${answer.bytes.toString('base64')}`
  keep(url, dataUrl)
  return dataUrl
}
