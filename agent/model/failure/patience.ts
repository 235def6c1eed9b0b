import { setTimeout as wait } from 'node:timers/promises'
import type { Turn } from '../../types'
import type { ModelFailure } from './failure'
import type { Meaning } from './meanings'
import type { Refusal } from './readRefusal'

/** Whoever listens gives a silent turn up after five minutes. */
const LONGEST_MS = 4 * 60_000
/** A service from which nothing was ever heard has perhaps a wrong address. */
const LONGEST_UNHEARD_MS = 10_000
/** A share of a minute is free again after it. */
const MINUTE_MS = 70_000
const FIRST_WAIT_MS = 1000
const LONGEST_WAIT_MS = 30_000

/** How long it is waited for each failure that passes. */
const PASSING: Partial<Record<Meaning, number>> = {
  'too fast': LONGEST_MS,
  busy: LONGEST_MS,
  'broken off': LONGEST_MS,
  unreachable: LONGEST_MS,
  'quota or minute': MINUTE_MS,
}

export const isPassing = ({ meaning }: Refusal) => meaning in PASSING

/** Waits after each failure of a step a little longer; false for one that no waiting mends. */
export function createPatience({ signal, sign }: Pick<Turn, 'signal' | 'sign'>) {
  let since: number | undefined
  let next = FIRST_WAIT_MS
  let wasUnclear = false

  function longestWait(meaning: Meaning, wasHeard: boolean): number {
    if (meaning === 'unreachable' && !wasHeard) return LONGEST_UNHEARD_MS
    if (meaning !== 'unclear' || wasUnclear) return PASSING[meaning] ?? 0
    // What isn't understood may pass as well, but hardly twice.
    wasUnclear = true
    return LONGEST_MS
  }

  return async ({ refusal, message }: ModelFailure, wasHeard: boolean): Promise<boolean> => {
    since ??= Date.now()
    const { meaning, waitMs = 0 } = refusal
    const delayMs = Math.max(next, waitMs)
    if (delayMs > since + longestWait(meaning, wasHeard) - Date.now()) return false
    next = Math.min(next * 2, LONGEST_WAIT_MS)
    sign({ type: 'retry', reason: message, delayMs })
    const began = Date.now()
    await wait(delayMs, undefined, { signal })
    // The machine may have slept meanwhile.
    since += Date.now() - began - delayMs
    return true
  }
}
