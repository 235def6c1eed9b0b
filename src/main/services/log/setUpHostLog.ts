import { mkdirSync } from 'node:fs'
import path from 'node:path'
import { writeToConsole } from './consoleSink'
import { createFileSink } from './fileSink'
import { addLogHook, hostLog, openHostLog, setLogThreshold } from './hostLog'
import { formatLogLine } from './lineFormat'
import type { LogOwner } from './lineFormat'
import { createDedupeHook } from './logDedupe'

interface HostLogOptions {
  logDir: string
  isDev: boolean
  isDebugMode: boolean
  isPackaged: boolean
  /** Asked for every line, so that a sign-in shows from the next line on. */
  owner: () => LogOwner
}

function guardStandardStreams(): void {
  for (const stream of [process.stdout, process.stderr])
    stream.on('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EPIPE') return
      // The line about a broken console must not go to that console.
      setLogThreshold('console', 'off')
      hostLog.error('[stdio]', error)
    })
}

/** Before anything else writes a line. */
export function setUpHostLog(options: HostLogOptions): void {
  const { logDir, isDev, isDebugMode, isPackaged, owner } = options
  mkdirSync(logDir, { recursive: true })
  guardStandardStreams()
  const append = createFileSink(path.join(logDir, 'corvale.log'))
  addLogHook(createDedupeHook())
  openHostLog({
    file: {
      threshold: isDebugMode ? 'debug' : 'info',
      write: (call) => append(formatLogLine(call, owner())),
    },
    console: { threshold: isDev ? 'debug' : 'off', write: writeToConsole },
  })
  if (!isPackaged) return
  console.log = hostLog.info
  console.warn = hostLog.warn
  console.error = hostLog.error
}
