import { createWriteStream, mkdirSync } from 'node:fs'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { openPromise } from 'yauzl'
import type { Entry } from 'yauzl'
import type { Unpack } from './unpack'

const REPORT_EVERY = 100

/** Programs stay executable; a zip without rights gives those of any file. */
const rightsOf = ({ externalFileAttributes }: Entry) =>
  (externalFileAttributes >>> 16) & 0o777 || 0o644

/** File by file, over what a broken-off run has left. Names that lead elsewhere are refused. */
export const unpackZip: Unpack = async (zipPath, folder, onFiles) => {
  const zip = await openPromise(zipPath, { lazyEntries: true })
  let count = 0
  for await (const entry of zip.eachEntry()) {
    if (entry.fileName.endsWith('/')) continue
    const file = path.join(folder, entry.fileName)
    mkdirSync(path.dirname(file), { recursive: true })
    const content = await zip.openReadStreamPromise(entry)
    await pipeline(content, createWriteStream(file, { mode: rightsOf(entry) }))
    if (++count % REPORT_EVERY === 0) onFiles(count)
  }
  return count
}
