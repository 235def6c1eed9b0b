import { isStoredId } from '../../board/types'

export type RecordKind = 'n' | 'e'

/** Follows cards and lines from the ids that the board gave them to those of the backend. */
export function createBoardIds() {
  const keyOfId = new Map<string, string>()
  const idOfKey = new Map<string, string>()

  return {
    /** Both ids of a record lead to the same key. */
    keyOf: (kind: RecordKind, id: string) => keyOfId.get(kind + id) ?? `${kind}:${id}`,
    idOf(key: string): string | undefined {
      const own = key.slice(2)
      return idOfKey.get(key) ?? (isStoredId(own) ? own : undefined)
    },
    learn(key: string, id: string): void {
      keyOfId.set(key[0] + id, key)
      idOfKey.set(key, id)
    },
  }
}

export type BoardIds = ReturnType<typeof createBoardIds>
