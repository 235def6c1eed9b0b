import { checkOutboundUrlResolved } from './outboundGuard'
import { MAX_REDIRECTS, nextHop } from './redirects'
import type { Hop } from './redirects'

export interface GuardedRequest {
  method?: string
  headers?: Record<string, string>
  body?: string
  signal?: AbortSignal
}

/** A fetch that judges every hop before it goes there. */
export async function guardedFetch(url: string, request: GuardedRequest = {}): Promise<Response> {
  const { method = 'GET', headers = {}, body, signal } = request
  let hop: Hop = { url, method, headers, body }
  for (let count = 0; count <= MAX_REDIRECTS; count++) {
    const check = await checkOutboundUrlResolved(hop.url)
    if (!check.ok) throw new Error(check.reason || '非法的请求目标')
    const response = await fetch(hop.url, { ...hop, signal, redirect: 'manual' })
    const next = nextHop(hop, response)
    if (!next) return response
    await response.body?.cancel().catch(() => {})
    hop = next
  }
  throw new Error(`重定向次数超过 ${MAX_REDIRECTS} 次`)
}
