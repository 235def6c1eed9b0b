import {
  existsSync,
  linkSync,
  mkdirSync,
  readFileSync,
  rmSync,
  watch,
  writeFileSync,
} from 'node:fs'
import path from 'node:path'
import { isRunning } from '../../files/isRunning'

/** How long a live holder may take to answer before it counts as some other program. */
const ANSWER_PATIENCE_MS = 3_000
const STEP_MS = 25

const sleep = (ms: number) => void Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)

/**
 * One running program for each data folder. The second one knocks; only a program of ours answers, so
 * a lock left behind by a crash never keeps the program from starting.
 */
export function createInstanceLock(userData: string, patience = ANSWER_PATIENCE_MS) {
  const folder = path.join(userData, 'instance')
  const lock = path.join(folder, 'lock')
  const knock = path.join(folder, 'knock')

  /** The file appears with its content, so nobody reads it half written. */
  function take(): boolean {
    const own = `${lock}.${process.pid}`
    writeFileSync(own, String(process.pid))
    try {
      linkSync(own, lock)
      return true
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
      return false
    } finally {
      rmSync(own)
    }
  }

  /** 0 when nobody holds the lock any more. */
  function holderId(): number {
    try {
      return Number(readFileSync(lock, 'utf8'))
    } catch {
      return 0
    }
  }

  function holderAnswers(): boolean {
    const holder = holderId()
    if (!holder || !isRunning(holder)) return false
    writeFileSync(knock, String(process.pid))
    for (let waited = 0; waited < patience; waited += STEP_MS) {
      if (!existsSync(knock)) return true
      sleep(STEP_MS)
    }
    rmSync(knock, { force: true })
    return false
  }

  const isHolder = () => holderId() === process.pid

  function release(): void {
    if (isHolder()) rmSync(lock, { force: true })
  }

  return {
    release,
    request(onKnock: () => void): boolean {
      mkdirSync(folder, { recursive: true })
      if (!take()) {
        if (holderAnswers()) return false
        rmSync(lock, { force: true })
        if (!take()) return false
      }
      const answer = () => {
        if (!existsSync(knock) || !isHolder()) return
        rmSync(knock, { force: true })
        onKnock()
      }
      watch(folder, answer).unref()
      process.on('exit', release)
      return true
    },
  }
}
