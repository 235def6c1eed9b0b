import { wait } from '../../../../shared/wait'

const TASK_MS = 8

/** Returns a function to await between small steps: it lets the page answer its user in time. */
export function createPacer() {
  let started = performance.now()
  return async function pace(): Promise<void> {
    if (performance.now() - started < TASK_MS) return
    await wait()
    started = performance.now()
  }
}
