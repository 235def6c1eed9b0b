import { createWriteStream } from 'node:fs'
import { Readable, Transform } from 'node:stream'
import type { ReadableStream } from 'node:stream/web'
import { pipeline } from 'node:stream/promises'
import { guardedFetch } from '../../http/guardedFetch'
import { hostLog } from '../../log/hostLog'
import { MAX_PACKAGE_BYTES } from './extractZip'

const SKILL_DOWNLOAD_TIMEOUT_MS = 30_000

export const isHttps = (address: string): boolean => /^https:\/\//i.test(address)

/** What follows the question mark opens the package to whoever reads the log. */
export const withoutQuery = (address: string): string => address.split('?')[0]!

/** The agent follows what a package says, so nobody on the way may exchange it. */
function requireHttps(address: string): void {
  if (!isHttps(address)) throw new Error('只允许 HTTPS 的 package_url')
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
export async function downloadPackage(
  address: string,
  file: string,
  what: string,
  timeoutMs = SKILL_DOWNLOAD_TIMEOUT_MS,
): Promise<void> {
  const tag = `[HTTP][${what}][${Math.random().toString(36).slice(2, 8)}]`
  const started = Date.now()
  const signal = AbortSignal.timeout(timeoutMs)
  hostLog.info(`${tag} ⟶ GET ${withoutQuery(address)}`)
  const response = await guardedFetch(address, { signal }, requireHttps)
  hostLog.info(`${tag} ⟵ ${response.status} (${Date.now() - started}ms)`)
  if (!response.ok) throw new Error(await describeRefusal(response))
  const body = response.body ? Readable.fromWeb(response.body as ReadableStream) : Readable.from([])
  await pipeline(body, limitSize(), createWriteStream(file), { signal })
}
