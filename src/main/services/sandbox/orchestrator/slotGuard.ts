type SlotOutcome = { ok: true } | { ok: false; active: number }

/** Limits how many keys do something at once; a key that is already in is let in again. */
export function createSlotGuard(limit: number) {
  const active = new Set<string>()
  return {
    acquire(key: string, override?: number): SlotOutcome {
      if (!key || active.has(key)) return { ok: true }
      if (active.size >= (override ?? limit)) return { ok: false, active: active.size }
      active.add(key)
      return { ok: true }
    },
    release: (key: string) => void active.delete(key),
    count: () => active.size,
    reset: () => active.clear(),
  }
}
