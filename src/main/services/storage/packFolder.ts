import { readdir } from 'node:fs/promises'
import path from 'node:path'
import { ENTRY_OPTIONS, writeArchive } from '../system/writeArchive'

/** Zips what a folder holds. Links stay out: they may lead anywhere on this machine. */
export async function packFolder(folder: string, target: string): Promise<void> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const files = entries
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => path.join(parentPath, name))
  await writeArchive(target, (zip) => {
    for (const file of files)
      zip.addFile(file, path.relative(folder, file).split(path.sep).join('/'), ENTRY_OPTIONS)
  })
}
