import type { ChangeStore } from '../types'

/** Pictures stay the same object; a data base copies them as well. */
const copy = (changes: Iterable<[string, unknown]>) =>
  [...changes].map(([name, value]): [string, unknown] => [
    name,
    value instanceof Blob ? value : structuredClone(value),
  ])

/** Keeps changes as a page's data base does: in one piece, and a moment later. */
export function createFakeDisk() {
  const kept = new Map<string, unknown>()
  /** What a killed page still had to write doesn't arrive. */
  let page = 0
  const disk = {
    kept,
    isFull: false,
    kill: () => void page++,
    open(): ChangeStore {
      const owner = page
      return {
        read: async () => copy(kept),
        readOne: async (name) => kept.get(name),
        async write(changes) {
          const written = copy(changes)
          await new Promise((resolve) => setTimeout(resolve, 2))
          if (owner !== page) return
          if (disk.isFull) throw new Error('QuotaExceededError')
          for (const [name, value] of written)
            if (value === undefined) kept.delete(name)
            else kept.set(name, value)
        },
      }
    },
  }
  return disk
}
