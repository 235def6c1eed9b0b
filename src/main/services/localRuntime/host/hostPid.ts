import { readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'

/** Tells a later run of the program which process it may have to end. */
interface HostPidRecord {
  pid: number
  entry: string
  startedAt: number
}

export const resolveZuvHostPidFile = (home: string) => path.join(home, 'run', 'host.pid')

/** Undefined when there is none that can be read. */
export function readHostPidRecord(home: string): HostPidRecord | undefined {
  try {
    return JSON.parse(readFileSync(resolveZuvHostPidFile(home), 'utf8')) as HostPidRecord
  } catch {
    return undefined
  }
}

const ignoringFailure = (work: () => void) => {
  try {
    work()
  } catch {
    // A record that is missing or left over costs a later start nothing but a look.
  }
}

export const writeHostPidRecord = (home: string, pid: number, entry: string): void =>
  ignoringFailure(() =>
    writeWhole(
      resolveZuvHostPidFile(home),
      `${JSON.stringify({ pid, entry, startedAt: Date.now() })}\n`,
    ),
  )

/** With a process id, only that process's record. */
export const removeHostPidRecord = (home: string, pid?: number): void =>
  ignoringFailure(() => {
    if (pid === undefined || readHostPidRecord(home)?.pid === pid)
      rmSync(resolveZuvHostPidFile(home), { force: true })
  })
