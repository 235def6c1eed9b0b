import { readPackageEntries } from './readPackageEntries'
import { writePackage } from './writePackage'

export interface PackageLimits {
  entries: number
  /** Of all that it holds. */
  bytes: number
  /** Of its texts alone, which take many times their size once they are read. */
  markup: number
}

const STORED = 0
const DEFLATED = 8

/** Blanks, the marks of byte orders, and the other half of wide characters. */
const BEFORE_MARKUP = new Set([0, 9, 10, 13, 32, 0xef, 0xbb, 0xbf, 0xfe, 0xff])
const LESS_THAN = 60

const MARKUP_NAME_RE = /\.(?:xml|rels|vml|html?)$/i

/** By its content, for parts of other names. Undefined as long as nothing tells. */
function isMarkup(part: Uint8Array): boolean | undefined {
  const first = part.find((byte) => !BEFORE_MARKUP.has(byte))
  return first === undefined ? undefined : first === LESS_THAN
}

async function* unpack(
  packed: Uint8Array<ArrayBuffer>,
  method: number,
): AsyncGenerator<Uint8Array, void> {
  if (method === STORED) return yield packed
  if (method !== DEFLATED) throw new Error(`Unknown method ${method}`)
  const stream = new Blob([packed]).stream().pipeThrough(new DecompressionStream('deflate-raw'))
  const reader = stream.getReader()
  try {
    for (let part = await reader.read(); !part.done; part = await reader.read()) yield part.value
  } finally {
    await reader.cancel().catch(() => {})
  }
}

/**
 * An Office document, or any other package, as all programs read it alike: a small file may unpack to
 * gigabytes, or hold something else for one reader than for the next. What is broken in it is left out.
 * Undefined when it holds more than can be read; what is no package comes back as it is.
 */
export async function repackWithin(
  file: Uint8Array<ArrayBuffer>,
  limits: PackageLimits,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  if (file[0] !== 0x50 || file[1] !== 0x4b) return file
  const left = { ...limits }
  const entries: Parameters<typeof writePackage>[0] = []
  for (const entry of readPackageEntries(file)) {
    if (--left.entries < 0) return undefined
    let size = 0
    const name = new TextDecoder().decode(entry.name)
    let isText: boolean | undefined = MARKUP_NAME_RE.test(name) || undefined
    try {
      for await (const part of unpack(entry.packed, entry.method)) {
        isText ??= isMarkup(part)
        size += part.length
        left.bytes -= part.length
        if (isText) left.markup -= part.length
        if (left.bytes < 0 || left.markup < 0) return undefined
      }
      entries.push({ ...entry, size })
    } catch {
      // Broken, or followed by something else.
    }
  }
  return writePackage(entries)
}
