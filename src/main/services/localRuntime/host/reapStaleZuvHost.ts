import { setTimeout as wait } from 'node:timers/promises'
import { isRunning } from '../../../../files/isRunning'
import { readCommandLine as readFromSystem } from './commandLine'
import { readHostPidRecord, removeHostPidRecord } from './hostPid'

const HOST_ENTRY = '@zuv-host/zuv/lib/bin.js'
const KILL_TIMEOUT_MS = 3_000
const POLL_INTERVAL_MS = 100

interface ReapOptions {
  home: string
  readCommandLine?: (pid: number) => Promise<string>
}

function signal(pid: number, name: NodeJS.Signals): boolean {
  try {
    return process.kill(pid, name)
  } catch {
    return false
  }
}

async function isEndedBy(pid: number, deadline: number): Promise<boolean> {
  while (isRunning(pid)) {
    if (Date.now() >= deadline) return false
    await wait(POLL_INTERVAL_MS)
  }
  return true
}

/** Ends a runtime that outlived the program's last run: it would keep the sessions to itself. */
export async function reapStaleZuvHost(
  options: ReapOptions,
): Promise<{ pid: number; killed: true } | undefined> {
  const { home, readCommandLine = readFromSystem } = options
  const pid = Number(readHostPidRecord(home)?.pid)
  const isOther = Number.isInteger(pid) && pid > 0 && pid !== process.pid && isRunning(pid)
  // The number may have passed on to a program that is none of ours.
  const isHost = isOther && (await readCommandLine(pid)).includes(HOST_ENTRY)
  const isSignalled = isHost && signal(pid, 'SIGTERM')
  if (isSignalled && !(await isEndedBy(pid, Date.now() + KILL_TIMEOUT_MS))) signal(pid, 'SIGKILL')
  removeHostPidRecord(home)
  return isSignalled ? { pid, killed: true } : undefined
}
