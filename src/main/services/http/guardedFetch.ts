/*
 * Puts the outbound guard in front of a fetch. The first address is judged here, and the same
 * judgement goes to followRedirects for the addresses after it. A refusal rejects with the guard's
 * reason as its message.
 */
import { checkOutboundUrlResolved } from './outboundGuard'
import { followRedirects } from './redirects'

interface GuardedRequest {
  method?: string
  headers?: Record<string, string>
  body?: string
  signal?: AbortSignal
}

async function judgeTarget(url: string): Promise<void> {
  const check = await checkOutboundUrlResolved(url)
  if (!check.ok) throw new Error(check.reason)
}

/** A fetch that judges every hop before it goes there; `judge` may ask more of each. */
export async function guardedFetch(
  url: string,
  request: GuardedRequest = {},
  judge: (url: string) => void = () => {},
): Promise<Response> {
  const { method = 'GET', headers = {}, body, signal } = request
  // The caller's `judge` comes first, so an address it throws on costs no name lookup.
  const judgeHop = async (address: string) => {
    judge(address)
    await judgeTarget(address)
  }
  await judgeHop(url)
  return followRedirects({ url, method, headers, body }, judgeHop, signal)
}
