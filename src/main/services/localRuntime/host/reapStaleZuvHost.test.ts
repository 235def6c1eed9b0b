/*
 * Runs the reaper against real processes: each case starts an idle Node process, records it as a
 * host and expects it to be ended just when its command line names the runtime's entry. The record
 * has to go either way.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { resolveZuvHostPidFile, writeHostPidRecord } from './hostPid'
import { reapStaleZuvHost } from './reapStaleZuvHost'

async function leaveBehind(entry: string) {
  const home = mkdtempSync(path.join(os.tmpdir(), 'reap-'))
  // The script ignores the extra argument; it is there to put the path into the command line.
  const child = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)', entry])
  await once(child, 'spawn')
  writeHostPidRecord(home, child.pid!, entry)
  return { home, child }
}

test.each([
  ['/runtime/node_modules/@zuv-host/zuv/lib/bin.js', true],
  ['C:\\runtime\\node_modules\\@zuv-host\\zuv\\lib\\bin.js', true],
  ['/somebody/else.js', false],
])('of a process that runs %s it is %s that it is ended', async (entry, isEnded) => {
  const { home, child } = await leaveBehind(entry)
  const outcome = isEnded ? { pid: child.pid, killed: true } : undefined
  expect(await reapStaleZuvHost({ home })).toEqual(outcome)
  expect(existsSync(resolveZuvHostPidFile(home))).toBe(false)
  const isAlive = child.exitCode === null && child.signalCode === null
  // Comes before the last expectation, so that its failure leaves no process behind.
  if (!isEnded) child.kill()
  expect(isAlive).toBe(!isEnded)
})
