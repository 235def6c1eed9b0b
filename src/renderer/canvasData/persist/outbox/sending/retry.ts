const FIRST_MS = 2_000
const LONGEST_MS = 60_000

/** Tries again in growing intervals, and at once when the machine is back in a network. */
export function createRetry(run: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let interval = FIRST_MS

  function cancel(): void {
    clearTimeout(timer)
    timer = undefined
    window.removeEventListener('online', now)
  }
  function now(): void {
    cancel()
    run()
  }

  return {
    later(): void {
      if (timer) return
      timer = setTimeout(now, interval)
      interval = Math.min(interval * 2, LONGEST_MS)
      window.addEventListener('online', now)
    },
    /** Something got through. */
    relax: () => void (interval = FIRST_MS),
    cancel,
  }
}
