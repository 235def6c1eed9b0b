import { createWriteStream } from 'node:fs'
import { Readable, Transform } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { pipeline } from 'node:stream/promises'
import { checkOutboundUrlResolved } from '../../http/outboundGuard'
import { MAX_REDIRECTS, nextHop } from '../../http/redirects'
import { hostLog } from '../../log/hostLog'
import { MAX_PACKAGE_BYTES } from './extractZip'

export const SKILL_DOWNLOAD_TIMEOUT_MS = 30_000

export const isHttps = (address: string): boolean => /^https:\/\//i.test(address)

/** What follows the question mark opens the package to whoever reads the log. */
export const withoutQuery = (address: string): string => address.split('?')[0]!

/** Each address on the way must be a safe one: the agent follows what the package says. */
async function request(address: string, signal: AbortSignal): Promise<Response> {
  let hop = { url: address, method: 'GET', headers: {} }
  for (let count = 0; count <= MAX_REDIRECTS; count++) {
    if (!isHttps(hop.url)) throw new Error('只允许 HTTPS 的 package_url')
    const check = await checkOutboundUrlResolved(hop.url)
    if (!check.ok) throw new Error(check.reason || '非法的请求目标')
    const response = await fetch(hop.url, { signal, redirect: 'manual' })
    const next = nextHop(hop, response)
    if (!next) return response
    await response.body?.cancel().catch(() => {})
    hop = next as typeof hop
  }
  throw new Error(`重定向次数超过 ${MAX_REDIRECTS} 次`)
}

/** The object storage says in XML what is wrong. */
async function describeRefusal(response: Response): Promise<string> {
  const [, code] = /<Code>([^<]+)<\/Code>/.exec(await response.text().catch(() => '')) ?? []
  return `HTTP ${response.status}${code ? ` ${code}` : ''}`
}

function limitSize() {
  let bytes = 0
  return new Transform({
    transform(part: Buffer, _encoding, done) {
      bytes += part.length
      if (bytes > MAX_PACKAGE_BYTES) done(new Error('技能包体积超过上限 128 MiB'))
      else done(null, part)
    },
  })
}

/** Fetches a package into a file, within a limit from the request to the last byte. */
export async function downloadPackage(address: string, file: string, what: string): Promise<void> {
  const tag = `[HTTP][${what}][${Math.random().toString(36).slice(2, 8)}]`
  const started = Date.now()
  const signal = AbortSignal.timeout(SKILL_DOWNLOAD_TIMEOUT_MS)
  hostLog.info(`${tag} ⟶ GET ${withoutQuery(address)}`)
  const response = await request(address, signal)
  hostLog.info(`${tag} ⟵ ${response.status} (${Date.now() - started}ms)`)
  if (!response.ok) throw new Error(await describeRefusal(response))
  const body = response.body ? Readable.fromWeb(response.body as ReadableStream) : Readable.from([])
  await pipeline(body, limitSize(), createWriteStream(file), { signal })
}
