/*
 * Runs an attempt at most once per listed delay, sleeping before each one, and hands a failed
 * attempt back as a value instead of throwing it.
 */
import { setTimeout as wait } from 'node:timers/promises'

type BackoffOutcome =
  | { ok: true }
  | { ok: false; aborted: true }
  | { ok: false; aborted: false; lastError: unknown; attempts: number }

/** Tries once after each delay, until an attempt succeeds or the caller loses interest. */
export async function runWithBackoff(
  delays: number[],
  attempt: (index: number) => Promise<void>,
  options: {
    shouldAbort(): boolean
    onAttemptFailed(index: number, error: unknown): void
    sleep?: (ms: number) => Promise<unknown>
  },
): Promise<BackoffOutcome> {
  const { shouldAbort, onAttemptFailed, sleep = wait } = options
  let lastError: unknown
  for (const [index, delay] of delays.entries()) {
    if (shouldAbort()) return { ok: false, aborted: true }
    await sleep(delay)
    // Interest may be lost during the sleep, so this second look keeps a stale attempt from
    // starting.
    if (shouldAbort()) return { ok: false, aborted: true }
    try {
      await attempt(index)
      return { ok: true }
    } catch (error) {
      lastError = error
      onAttemptFailed(index, error)
    }
  }
  // An empty `delays` tries nothing and ends here with `attempts: 0` and no `lastError`.
  return { ok: false, aborted: false, lastError, attempts: delays.length }
}
