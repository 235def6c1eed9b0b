import { createReadStream, createWriteStream, renameSync, rmSync } from 'node:fs'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { ZipFile } from 'yazl'
import { hostLog } from '../log/hostLog'
import type { CollectedFile } from './collectLogFiles'

/** Readers then show the local time of this machine, wherever they are. */
const ENTRY_OPTIONS = { compressionLevel: 6, forceDosTimestamp: true }

/** The bytes that were there when the file was collected: logs grow, rotate and vanish meanwhile. */
async function* contentOf({ absPath, size }: CollectedFile) {
  if (size === 0) return
  try {
    yield* createReadStream(absPath, { end: size - 1 })
  } catch (error) {
    hostLog.warn('[LogArchive]', 'archive warning', (error as Error).message)
  }
}

/** The archive appears under its name only when it is complete. */
export async function writeZip(
  target: string,
  summary: object,
  files: CollectedFile[],
): Promise<void> {
  const temporary = `${target}.${process.pid}.tmp`
  const zip = new ZipFile()
  const summaryText = Buffer.from(JSON.stringify(summary, null, 2))
  zip.addBuffer(summaryText, 'archive-summary.json', ENTRY_OPTIONS)
  for (const file of files)
    zip.addReadStreamLazy(
      file.zipPath,
      { ...ENTRY_OPTIONS, mtime: new Date(file.mtimeMs) },
      (give) => give(null, Readable.from(contentOf(file), { objectMode: false })),
    )
  zip.end()
  try {
    const failed = new Promise<never>((_, reject) => zip.on('error', reject))
    await Promise.race([pipeline(zip.outputStream, createWriteStream(temporary)), failed])
    renameSync(temporary, target)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}
