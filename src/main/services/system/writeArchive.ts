import { createWriteStream, renameSync, rmSync } from 'node:fs'
import { pipeline } from 'node:stream/promises'
import type { ZipFile } from 'yazl'

/** Readers then show the local time of this machine, wherever they are. */
export const ENTRY_OPTIONS = { compressionLevel: 6, forceDosTimestamp: true }

/** Writes a zip file, which appears under its name only when it is complete. */
export async function writeArchive(target: string, fill: (zip: ZipFile) => void): Promise<void> {
  const temporary = `${target}.${process.pid}.tmp`
  const { ZipFile } = await import('yazl')
  const zip = new ZipFile()
  const failed = new Promise<never>((_, reject) => zip.on('error', reject))
  try {
    fill(zip)
    zip.end()
    await Promise.race([pipeline(zip.outputStream, createWriteStream(temporary)), failed])
    renameSync(temporary, target)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}
