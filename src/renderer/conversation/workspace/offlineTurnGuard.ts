import { isBrowserOffline, NETWORK_OFFLINE_MESSAGE } from '../../../shared/errors'

export const OFFLINE_TURN_GRACE_MS = 8_000
/** No timer is so late unless the machine has slept; even those of hidden pages run once a minute. */
const SLEPT_MS = 60_000

export interface OfflineTurnGuardOptions {
  isOffline?(): boolean
  graceMs?: number
  /** False lets an outage pass, since nothing runs any more that it could harm. */
  shouldFail?(): boolean
  onOfflineAbort?(): void
}

/** Fails a turn once the machine has been without a network for too long. */
export function createOfflineTurnGuard({
  isOffline = isBrowserOffline,
  graceMs = OFFLINE_TURN_GRACE_MS,
  shouldFail = () => true,
  onOfflineAbort = () => {},
}: OfflineTurnGuardOptions = {}) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let dueAt = 0
  let fail = (_error: Error) => {}
  const failure = new Promise<never>((_, reject) => (fail = reject))
  // Nobody may be waiting when it fails.
  failure.catch(() => {})

  function cancelTimer(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function stop(): void {
    cancelTimer()
    window.removeEventListener('offline', wait)
    window.removeEventListener('online', cancelTimer)
  }

  function strike(): void {
    timer = undefined
    if (!isOffline() || !shouldFail()) return
    // The network wakes up a moment after the page.
    if (Date.now() - dueAt > SLEPT_MS) return wait()
    stop()
    try {
      onOfflineAbort()
    } catch (error) {
      console.warn('[offlineTurnGuard] onOfflineAbort 执行失败（忽略）:', error)
    }
    fail(new Error(NETWORK_OFFLINE_MESSAGE))
  }

  function wait(): void {
    if (timer) return
    dueAt = Date.now() + graceMs
    timer = setTimeout(strike, graceMs)
  }

  window.addEventListener('offline', wait)
  window.addEventListener('online', cancelTimer)
  return { failure, stop }
}
