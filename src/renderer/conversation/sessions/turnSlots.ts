import { shallowReactive } from 'vue'

const MAX_CONCURRENT_TURNS = 5
/** A slot that nobody gave back counts for this long. */
export const SLOT_TTL_MS = 30 * 60_000

/** Which tasks have a turn running: each holds one slot, whatever it sends. */
export function createTurnSlots() {
  /** Task id to when its slot was taken. */
  const activeTurns = shallowReactive(new Map<string, number>())

  function pruneExpired(now = Date.now()): number {
    const expired = [...activeTurns].filter(([, takenAt]) => now - takenAt > SLOT_TTL_MS)
    for (const [taskId] of expired) activeTurns.delete(taskId)
    return expired.length
  }

  function activeCount(now?: number): number {
    pruneExpired(now)
    return activeTurns.size
  }

  const remaining = (now?: number) => Math.max(0, MAX_CONCURRENT_TURNS - activeCount(now))

  const canAcquire = (taskId: string, now?: number): boolean =>
    !taskId || remaining(now) > 0 || activeTurns.has(taskId)

  return {
    pruneExpired,
    activeCount,
    remaining,
    canAcquire,
    /** A task that holds a slot takes it anew. */
    tryAcquire(taskId: string, now = Date.now()): boolean {
      if (!canAcquire(taskId, now)) return false
      if (taskId) activeTurns.set(taskId, now)
      return true
    },
    release: (taskId: string) => void activeTurns.delete(taskId),
    releaseAll: () => activeTurns.clear(),
  }
}

/** The page's one table. */
export const turnSlots = createTurnSlots()
