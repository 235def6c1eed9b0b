import { mkdirSync } from 'node:fs'
import path from 'node:path'
import { createFileSink } from './fileSink'
import { addLogHook, hostLog, setSink } from './hostLog'
import { formatLogLine } from './lineFormat'
import { createDedupeHook } from './logDedupe'

export interface HostLogOptions {
  logDir: string
  isDev: boolean
  isDebugMode: boolean
  isPackaged: boolean
}

function guardStandardStreams(): void {
  for (const stream of [process.stdout, process.stderr])
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code !== 'EPIPE') hostLog.error('[stdio]', error)
    })
}

/** Before anything else writes a line. */
export function setUpHostLog({ logDir, isDev, isDebugMode, isPackaged }: HostLogOptions): void {
  mkdirSync(logDir, { recursive: true })
  const append = createFileSink(path.join(logDir, 'corvale.log'))
  setSink('file', {
    threshold: isDebugMode ? 'debug' : 'info',
    write: ({ level, data, date }) => append(formatLogLine(level, data, date)),
  })
  setSink('console', { threshold: isDev ? 'debug' : 'off' })
  guardStandardStreams()
  addLogHook(createDedupeHook())
  if (!isPackaged) return
  console.log = hostLog.info
  console.warn = hostLog.warn
  console.error = hostLog.error
}
