import { appendFileSync, mkdirSync, renameSync, statSync } from 'node:fs'
import path from 'node:path'

const DEBUG_LOG_MAX_BYTES = 20 * 1024 * 1024

let size: number | undefined

/** Adds a line to the local runtime's own log; a line that can't be written is lost. */
export function debugLog(message: string): void {
  const folder = path.resolve('logs')
  const file = path.join(folder, 'localdebug.log')
  const line = Buffer.from(`${new Date().toISOString()} ${message}\n`)
  try {
    mkdirSync(folder, { recursive: true })
    size ??= statSync(file, { throwIfNoEntry: false })?.size ?? 0
    if (size + line.length > DEBUG_LOG_MAX_BYTES) {
      renameSync(file, path.join(folder, 'localdebug.1.log'))
      size = 0
    }
    appendFileSync(file, line)
    size += line.length
  } catch {
    // There is no place for it.
  }
}
