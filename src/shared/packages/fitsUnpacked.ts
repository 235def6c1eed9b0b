import { readPackageEntries } from './readPackageEntries'

export interface PackageLimits {
  entries: number
  /** Of all that it holds. */
  bytes: number
  /** Of its texts alone, which take many times their size once they are read. */
  markup: number
}

const DEFLATED = 8
const isMarkup = (name: string) => /\.(?:xml|rels|vml|html?)$/i.test(name)

/** Unpacks without keeping anything, since a package may lie about what it holds. */
async function countBytes(packed: Uint8Array<ArrayBuffer>, limit: number): Promise<number> {
  const stream = new Blob([packed]).stream().pipeThrough(new DecompressionStream('deflate-raw'))
  const reader = stream.getReader()
  let count = 0
  try {
    for (let part = await reader.read(); !part.done; part = await reader.read()) {
      count += part.value.length
      if (count > limit) break
    }
  } catch {
    // Broken, or followed by something else: what came out counts.
  }
  await reader.cancel().catch(() => {})
  return count
}

/**
 * Whether an Office document, or any other package, holds no more than can be read. A small file may
 * unpack to gigabytes, so call this before anything reads it. True for what is no package.
 */
export async function fitsUnpacked(
  file: Uint8Array<ArrayBuffer>,
  limits: PackageLimits,
): Promise<boolean> {
  const left = { ...limits }
  for (const { name, method, packed } of readPackageEntries(file)) {
    const most = isMarkup(name) ? Math.min(left.bytes, left.markup) : left.bytes
    const size = method === DEFLATED ? await countBytes(packed, most) : packed.length
    left.entries--
    left.bytes -= size
    if (isMarkup(name)) left.markup -= size
    if (Object.values(left).some((rest) => rest < 0)) return false
  }
  return true
}
