import { buffer, text } from 'node:stream/consumers'
import type { Entry } from 'yauzl'

/** A slide's text is small; more than this is there to fill the memory. */
const MAX_TEXT_BYTES = 20 * 1024 * 1024

export interface ZipParts {
  names: string[]
  /** Bytes of a part, 0 when there is none. */
  sizeOf(name: string): number
  /** Empty when there is no such part. */
  readText(name: string): Promise<string>
  readBase64(name: string): Promise<string>
}

/** Opens a package; only what is asked for is unpacked. */
export async function withZipParts<T>(
  file: string,
  work: (parts: ZipParts) => Promise<T>,
): Promise<T> {
  const { openPromise } = await import('yauzl')
  const zip = await openPromise(file, { lazyEntries: true, autoClose: false })
  try {
    const entries = new Map<string, Entry>()
    for await (const entry of zip.eachEntry())
      if (!entry.fileName.endsWith('/'))
        entries.set(entry.fileName.replaceAll('\\', '/').replace(/^\/+/, ''), entry)
    const streamOf = (name: string) => zip.openReadStreamPromise(entries.get(name)!)
    const sizeOf = (name: string) => entries.get(name)?.uncompressedSize ?? 0
    return await work({
      names: [...entries.keys()],
      sizeOf,
      async readText(name) {
        const size = sizeOf(name)
        if (size > MAX_TEXT_BYTES) throw new Error(`${name}: ${size} bytes`)
        return size ? text(await streamOf(name)) : ''
      },
      readBase64: async (name) => (await buffer(await streamOf(name))).toString('base64'),
    })
  } finally {
    zip.close()
  }
}
