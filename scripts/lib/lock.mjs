// One build at a time: a second one waits, so that no program starts from half-written files.
import { closeSync, mkdirSync, openSync, readFileSync, rmSync, writeSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { ROOT } from './root.mjs'

const LOCK = path.join(ROOT, 'dist/.lock')

function holderIsGone() {
  try {
    process.kill(Number(readFileSync(LOCK, 'utf8')), 0)
    return false
  } catch (error) {
    return error.code !== 'EPERM'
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
