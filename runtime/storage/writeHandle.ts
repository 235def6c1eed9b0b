import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { isRunning } from '../../src/files/isRunning'
import { failure } from '../failure'

interface Owner {
  pid: number
  since: number
}

/** Whoever owned it before the machine started is gone, whatever bears its number now. */
const isOwned = ({ pid, since }: Owner): boolean =>
  pid !== process.pid && since > Date.now() - os.uptime() * 1000 && isRunning(pid)

function ownerIn(file: string): Owner | undefined {
  try {
    return JSON.parse(readFileSync(file, 'utf8')) as Owner
  } catch {
    return undefined
  }
}

/** Makes this process the only one that writes into a session's folder, until it lets go. */
export function takeWriteHandle(folder: string): () => void {
  const file = path.join(folder, 'owner.json')
  const owner = ownerIn(file)
  if (owner && isOwned(owner))
    throw failure('SESSION_OWNED', 'session is already owned by an active write handle')
  rmSync(file, { force: true })
  const me: Owner = { pid: process.pid, since: Date.now() }
  writeFileSync(file, JSON.stringify(me), { flag: 'wx', mode: 0o600 })
  return () => rmSync(file, { force: true })
}
