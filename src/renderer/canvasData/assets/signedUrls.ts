import { request as inspirationRequest } from '../../pocket/backend/inspirationRequest'
import { getAuthToken as getInspirationToken } from '../../pocket/backend/inspirationToken'
import type { Reply } from '../../backend/sendToBackend'
import { canvasRequest } from '../canvasRequest'

const RESIGN_PATH = '/zobrin/scrivell/v1/resign_vambo_url'
const LEEWAY_S = 60

function queryOf(address: string): URLSearchParams {
  const start = address.indexOf('?')
  return new URLSearchParams(start < 0 ? '' : address.slice(start).split('#')[0])
}

/** When the address stops working, in seconds since the epoch; null when it doesn't say. */
function parseSignedUrlExpiry(address: string): number | null {
  const query = queryOf(address)
  const ends = [query.get('q-sign-time')?.split(';')[1], query.get('e')].map(Number)
  return ends.find((end) => Number.isFinite(end) && end > 0) ?? null
}

export function isSignedUrlExpired(address: string, leeway = LEEWAY_S): boolean {
  const end = parseSignedUrlExpiry(address)
  return end !== null && end - Math.floor(Date.now() / 1000) <= leeway
}

/** By which the storage knows the object, whatever signature its address carries. */
export function toVamboObjectKey(address: string): string {
  if (!/^https?:/i.test(address)) return address
  try {
    return new URL(address).pathname.replace(/^\//, '')
  } catch {
    return address.split('?')[0]!
  }
}

const renewed = new Map<string, string>()
const inflight = new Map<string, Promise<string>>()

/** Pictures of the pocket belong to whoever authorised it; a token that has run out stands in nobody's way. */
async function requestSignature(data: object): Promise<Reply> {
  const wanted = { url: RESIGN_PATH, data }
  if (!(await getInspirationToken())) return canvasRequest.post(wanted)
  return inspirationRequest.post(wanted).catch(() => canvasRequest.post(wanted))
}

async function renew(address: string): Promise<string> {
  try {
    const file_path = toVamboObjectKey(address)
    const reply = await requestSignature({ file_path, use_new_domain: false })
    const nested = reply.data as { signed_url?: string } | undefined
    const signed = (reply.signed_url as string | undefined) || nested?.signed_url
    if (!signed) throw new Error(reply.msg || 'no signed_url')
    renewed.set(address, signed)
    return signed
  } catch (error) {
    console.warn('[ResignVamboUrl] failed:', (error as Error).message)
    return address
  }
}

/** Answers the given address when there is no newer one to be had. */
async function resignSignedUrl(address: string): Promise<string> {
  const known = renewed.get(address)
  if (!address || (known && !isSignedUrlExpired(known))) return known ?? address
  const renewal = inflight.get(address) ?? renew(address).finally(() => inflight.delete(address))
  inflight.set(address, renewal)
  return renewal
}

/** An address that works for another minute at least, as far as that can be had. */
export const ensureSignedUrl = async (address: string): Promise<string> =>
  isSignedUrlExpired(address) ? resignSignedUrl(address) : address
