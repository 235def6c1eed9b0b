import { createWriteStream, renameSync, rmSync } from 'node:fs'
import { pipeline } from 'node:stream/promises'
import { ZipFile } from 'yazl'
import type { CollectedFile } from './collectLogFiles'

const COMPRESSION_LEVEL = 6

/** The archive appears under its name only when it is complete. */
export async function writeZip(
  target: string,
  summary: object,
  files: CollectedFile[],
): Promise<void> {
  const temporary = `${target}.${process.pid}.tmp`
  const zip = new ZipFile()
  const options = { compressionLevel: COMPRESSION_LEVEL }
  zip.addBuffer(Buffer.from(JSON.stringify(summary, null, 2)), 'archive-summary.json', options)
  for (const { absPath, zipPath, mtimeMs } of files)
    zip.addFile(absPath, zipPath, { ...options, mtime: new Date(mtimeMs) })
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
