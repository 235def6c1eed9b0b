/*
 * Packs the collected logs into a zip at the target path, behind a JSON summary that comes first.
 * Contents are opened lazily, when the archive asks for an entry, so a file may have changed or
 * gone by then; contentOf copes with that.
 */
import { createReadStream } from 'node:fs'
import { Readable } from 'node:stream'
import { hostLog } from '../log/hostLog'
import { ENTRY_OPTIONS, writeArchive } from '../system/writeArchive'
import type { CollectedFile } from './collectLogFiles'

/** The bytes that were there when the file was collected: logs grow, rotate and vanish meanwhile. */
async function* contentOf({ absPath, size }: CollectedFile) {
  // An end of -1 is out of range for createReadStream, so an empty log would be reported as a
  // failure.
  if (size === 0) return
  try {
    // The end is inclusive: a file collected at 100 bytes is read from 0 to 99, without what was
    // appended since.
    yield* createReadStream(absPath, { end: size - 1 })
  } catch (error) {
    // The error stops here, so the entry ends with the bytes read so far and the other files still
    // get in.
    hostLog.warn('[LogArchive]', 'archive warning', (error as Error).message)
  }
}

export const writeZip = (target: string, summary: object, files: CollectedFile[]): Promise<void> =>
  writeArchive(target, (zip) => {
    const summaryText = Buffer.from(JSON.stringify(summary, null, 2))
    zip.addBuffer(summaryText, 'archive-summary.json', ENTRY_OPTIONS)
    for (const file of files)
      zip.addReadStreamLazy(
        file.zipPath,
        { ...ENTRY_OPTIONS, mtime: new Date(file.mtimeMs) },
        (give) => give(null, Readable.from(contentOf(file), { objectMode: false })),
      )
  })
