import { appendFileSync, statSync, truncateSync } from 'node:fs'
import path from 'node:path'
import { getShell } from '../../../shell'

const HEARTBEAT_INTERVAL_MS = 5_000
const HEARTBEAT_MAX_BYTES = 1024 * 1024

let sequence = 0
let timer: NodeJS.Timeout | undefined

/** Quoted by crash and hang lines, so that they can be placed against the heartbeat file. */
export const heartbeatSeq = () => sequence

export const toMegabytes = (bytes: number) => Math.round(bytes / 1048576)

function writeHeartbeat(reason: 'start' | 'tick'): void {
  sequence++
  try {
    const file = path.join(getShell().paths.logs, 'heartbeat.log')
    const { rss, heapUsed } = process.memoryUsage()
    const memory = `rss=${toMegabytes(rss)}MB heap=${toMegabytes(heapUsed)}MB`
    const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0
    if (size > HEARTBEAT_MAX_BYTES) truncateSync(file)
    appendFileSync(file, `${new Date().toISOString()} seq=${sequence} reason=${reason} ${memory}\n`)
  } catch {
    // A diagnostic file is never worth a failure.
  }
}

export function startMainHeartbeat(): void {
  if (timer) return
  writeHeartbeat('start')
  timer = setInterval(() => writeHeartbeat('tick'), HEARTBEAT_INTERVAL_MS)
  timer.unref()
}
