import { IMAGE_TYPES } from '../../../../shared/imageTypes'
import { getCurrentToken } from '../../auth/signedIn'
import { mainHttpRequest } from '../../http/mainHttpRequest'
import { checkOutboundUrlResolved } from '../../http/outboundGuard'
import { isVamboSignedUrl, resignVamboUrl } from './resignVamboUrl'

const CACHE_MAX_ENTRIES = 200
const CACHE_MAX_LENGTH = 64 * 1024 * 1024

const TYPES: Record<string, string | undefined> = { ...IMAGE_TYPES, avif: 'image/avif' }

const mimeFromUrl = (url: string) =>
  TYPES[url.split(/[?#]/)[0]!.split('.').pop()!.toLowerCase()] ?? 'image/png'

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

/** The address stands in a page of the agent's, which may name anything. */
async function request(url: string): Promise<{ status: number; body: string }> {
  const check = await checkOutboundUrlResolved(url)
  if (!check.ok) return { status: 0, body: '' }
  const { status, data } = await mainHttpRequest<string>({
    url,
    method: 'GET',
    responseType: 'base64',
    timeoutMs: 10_000,
    label: 'html-image',
  })
  return { status, body: typeof data === 'string' ? data : '' }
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
  if (answer.status < 200 || answer.status > 299 || !answer.body) return ''
  const dataUrl = `data:${mimeFromUrl(source)};base64,${answer.body}`
  keep(url, dataUrl)
  return dataUrl
}
