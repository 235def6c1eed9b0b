import { setTimeout as wait } from 'node:timers/promises'
import type { Turn } from '../../types'
import type { ModelFailure } from './failure'

/** Whoever listens gives a silent turn up after five minutes. */
const LONGEST_MS = 4 * 60_000
/** A service from which nothing was ever heard has perhaps a wrong address. */
const LONGEST_UNHEARD_MS = 10_000
const FIRST_WAIT_MS = 1000
const LONGEST_WAIT_MS = 30_000

/** Waits after each failure of a step a little longer, and passes on the one that no waiting mends. */
export function createPatience({ signal, sign }: Pick<Turn, 'signal' | 'sign'>) {
  let since: number | undefined
  let next = FIRST_WAIT_MS
  return async (failure: ModelFailure, wasHeard: boolean): Promise<void> => {
    since ??= Date.now()
    const { kind, retryAfterMs, message } = failure
    const isUnheard = kind === 'unreachable' && !wasHeard
    const rest = since + (isUnheard ? LONGEST_UNHEARD_MS : LONGEST_MS) - Date.now()
    const delayMs = Math.max(next, retryAfterMs)
    if ((kind !== 'hiccup' && kind !== 'unreachable') || delayMs > rest) throw failure
    next = Math.min(next * 2, LONGEST_WAIT_MS)
    sign({ type: 'retry', reason: message, delayMs })
    const began = Date.now()
    await wait(delayMs, undefined, { signal })
    // The machine may have slept meanwhile.
    since += Date.now() - began - delayMs
  }
}
