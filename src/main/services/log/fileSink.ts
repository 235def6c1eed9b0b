import { appendFileSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'

const MAX_SIZE = 10 * 1024 * 1024

/** `corvale.log` becomes `corvale-2026-12-21.old.log`. */
export function archiveName(file: string, now = new Date()): string {
  const { dir, name, ext } = path.parse(file)
  return path.join(dir, `${name}-${now.toISOString().slice(0, 10)}.old${ext}`)
}

/** Appends lines and moves the file aside once it has grown too large. */
export function createFileSink(file: string, maxSize = MAX_SIZE) {
  let size = statSync(file, { throwIfNoEntry: false })?.size ?? 0
  return (line: string): void => {
    if (size > maxSize)
      try {
        renameSync(file, archiveName(file))
        size = 0
      } catch {
        // Another program holds the file; it stays in use and is tried again at the next line.
      }
    const text = `${line}\n`
    try {
      appendFileSync(file, text)
      size += Buffer.byteLength(text)
    } catch {
      // A full disk must not end the program.
    }
  }
}
