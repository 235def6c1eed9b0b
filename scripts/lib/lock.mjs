// One build at a time: a second one waits, so that no program starts from half-written files.
import { closeSync, mkdirSync, openSync, readFileSync, rmSync, statSync, writeSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { ROOT } from './root.mjs'

const LOCK = path.join(ROOT, 'dist/.lock')

/** No build takes this long; after a crash the holder's number may belong to another program. */
const STALE_MS = 5 * 60 * 1000

function holderIsGone() {
  try {
    if (Date.now() - statSync(LOCK).mtimeMs > STALE_MS) return true
    process.kill(Number(readFileSync(LOCK, 'utf8')), 0)
    return false
  } catch (error) {
    return error.code === 'ESRCH'
  }
}

function tryLock() {
  try {
    const file = openSync(LOCK, 'wx')
    writeSync(file, String(process.pid))
    closeSync(file)
    return true
  } catch (error) {
    if (error.code !== 'EEXIST') throw error
    return false
  }
}

export async function withBuildLock(work) {
  mkdirSync(path.dirname(LOCK), { recursive: true })
  while (!tryLock()) {
    await wait(100)
    if (holderIsGone()) rmSync(LOCK, { force: true })
  }
  try {
    return await work()
  } finally {
    rmSync(LOCK, { force: true })
  }
}
