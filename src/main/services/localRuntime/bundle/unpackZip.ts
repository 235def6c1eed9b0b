import { createWriteStream, mkdirSync } from 'node:fs'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import type { Entry } from 'yauzl'
import { bundleFiles } from './bundleFiles'
import type { Unpack } from './unpack'

const REPORT_EVERY = 100

/** Programs stay executable; a zip without rights gives those of any file. */
const rightsOf = ({ externalFileAttributes }: Entry) =>
  (externalFileAttributes >>> 16) & 0o777 || 0o644

/** File by file, over what a broken-off run has left. Names that lead elsewhere are refused. */
export const unpackZip: Unpack = async (zipPath, folder, onFiles) => {
  let count = 0
  for await (const { name, entry, read } of bundleFiles(zipPath)) {
    const file = path.join(folder, name)
    mkdirSync(path.dirname(file), { recursive: true })
    await pipeline(await read(), createWriteStream(file, { mode: rightsOf(entry) }))
    if (++count % REPORT_EVERY === 0) onFiles(count)
  }
  return count
}
