/*
 * Downloads a zip whole into memory, then writes its entries to a folder one after another. If an
 * entry fails, those before it stay on disk.
 */
import { createWriteStream } from 'node:fs'
import { mkdir } from 'node:fs/promises'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { fromBufferPromise } from 'yauzl'

/** Unpacks a package from an address. Names that lead elsewhere are refused, links become files. */
export async function fetchPackage(address: string, folder: string): Promise<void> {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`HTTP ${response.status}`)
  const content = Buffer.from(await response.arrayBuffer())
  const zip = await fromBufferPromise(content, { lazyEntries: true })
  for await (const entry of zip.eachEntry()) {
    // The join alone would follow `../`; it is yauzl that rejects such names while it reads the
    // entries.
    const target = path.join(folder, entry.fileName)
    const isFolder = entry.fileName.endsWith('/')
    // A zip needn't list a folder before its files, so the parent is made for each file.
    await mkdir(isFolder ? target : path.dirname(target), { recursive: true })
    if (!isFolder) await pipeline(await zip.openReadStreamPromise(entry), createWriteStream(target))
  }
}
