import {
  existsSync,
  linkSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  watch,
  writeFileSync,
} from 'node:fs'
import path from 'node:path'
import { isRunning } from '../../files/isRunning'

/** How long a live holder may take to answer before it counts as some other program. */
const ANSWER_PATIENCE_MS = 3_000
const STEP_MS = 25
/** By then every program that was started in the same moment has put itself into the holder's place. */
const SETTLE_MS = 100

const sleep = (ms: number) => void Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)

/**
 * One running program for each data folder. The second one knocks; only a program of ours answers, so
 * a lock left behind by a crash never keeps the program from starting.
 */
export function createInstanceLock(
  userData: string,
  { patience = ANSWER_PATIENCE_MS, settleFor = SETTLE_MS } = {},
) {
  const folder = path.join(userData, 'instance')
  const lock = path.join(folder, 'lock')
  const knock = path.join(folder, 'knock')
  /** Becomes the lock with its content, so that nobody reads it half written. */
  const own = `${lock}.${process.pid}`

  /** False when there is a lock already, or on a disk without links, as that of a school may be. */
  function take(): boolean {
    try {
      writeFileSync(own, String(process.pid))
      linkSync(own, lock)
      return true
    } catch {
      return false
    } finally {
      rmSync(own, { force: true })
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

  function answers(holder: number): boolean {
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

  /** Of several programs that find no holder, the last one stays. */
  function takeOver(): boolean {
    const holder = holderId()
    if (answers(holder) || holderId() !== holder) return false
    writeFileSync(own, String(process.pid))
    renameSync(own, lock)
    sleep(settleFor)
    return isHolder()
  }

  function release(): void {
    if (isHolder()) rmSync(lock, { force: true })
  }

  return {
    release,
    request(onKnock: () => void): boolean {
      mkdirSync(folder, { recursive: true })
      if (!take() && !takeOver()) return false
      const answer = () => {
        if (!existsSync(knock) || !isHolder()) return
        rmSync(knock, { force: true })
        onKnock()
      }
      watch(folder, answer).unref()
      // Somebody may have knocked before that.
      answer()
      process.on('exit', release)
      return true
    },
  }
}
