import { mkdirSync, readFileSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { isRunning } from '../../../../files/isRunning'

const STALE_AFTER_MS = 3 * 60_000
const REFRESH_MS = 30_000

function isStale(lock: string): boolean {
  try {
    if (Date.now() - statSync(lock).mtimeMs > STALE_AFTER_MS) return true
    const { pid } = JSON.parse(readFileSync(path.join(lock, 'owner.json'), 'utf8'))
    return pid !== process.pid && !(Number.isInteger(pid) && pid > 0 && isRunning(pid))
  } catch {
    // Whoever took it just now has not signed it yet.
    return false
  }
}

function create(lock: string): boolean {
  try {
    mkdirSync(lock)
    writeFileSync(
      path.join(lock, 'owner.json'),
      `${JSON.stringify({ pid: process.pid, at: Date.now() })}\n`,
    )
    return true
  } catch {
    return false
  }
}

/** Lets one process unpack at a time. Answers how it lets go, or nothing while another one holds it. */
export function takeExtractLock(base: string): (() => void) | undefined {
  const lock = path.join(base, '.extract.lock')
  if (!create(lock)) {
    if (!isStale(lock)) return undefined
    rmSync(lock, { recursive: true, force: true })
    if (!create(lock)) return undefined
  }
  // A slow disk takes longer than a lock is trusted.
  const refresh = setInterval(() => {
    const now = new Date()
    utimesSync(lock, now, now)
  }, REFRESH_MS)
  return () => {
    clearInterval(refresh)
    rmSync(lock, { recursive: true, force: true })
  }
}
