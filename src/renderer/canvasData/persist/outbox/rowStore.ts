import type { StoredNode } from '../types'
import { createBoardIds } from './boardIds'
import type { Disk } from './disk'
import { isDone, isEdgeRow, isNodeRow } from './rows'
import type { EdgeRow, NodeRow, Row } from './rows'

interface Settler {
  resolve(stored: StoredNode): void
  reject(error: unknown): void
}

/** What waits for the backend, in memory and on disk, and those who wait for it. */
export function createRowStore(disk: Disk) {
  const rows = new Map<string, Row>()
  const ids = createBoardIds()
  /** Cards and lines that the board knows by their stored ids. */
  const onBoard = new Set<string>()
  const settlers = new Map<string, Settler[]>()

  function settle(key: string, act: (settler: Settler) => void): void {
    const waiting = settlers.get(key) ?? []
    settlers.delete(key)
    waiting.forEach(act)
  }

  function drop(row: Row): void {
    rows.delete(row.key)
    disk.remove(row.key)
    settle(row.key, ({ resolve }) => resolve({ id: ids.idOf(row.key) ?? '' }))
  }

  function keep(row: Row): void {
    // A record that was dropped while its request ran stays away.
    if (rows.get(row.key) !== row) return
    if (isDone(row)) drop(row)
    else disk.put(row)
  }

  /** After a restart nobody knows a card by its temporary id any more. */
  function tellLines(temporaryId: string, id: string): void {
    for (const row of rows.values()) {
      const edge = isEdgeRow(row) && row.create?.edge
      if (!edge || (edge.source !== temporaryId && edge.target !== temporaryId)) continue
      if (edge.source === temporaryId) edge.source = id
      if (edge.target === temporaryId) edge.target = id
      keep(row)
    }
  }

  return {
    rows,
    ids,
    onBoard,
    drop,
    keep,
    ready: disk.load().then((kept) => {
      for (const row of kept) {
        rows.set(row.key, row)
        if ('id' in row && row.id) ids.learn(row.key, row.id)
      }
    }),
    change<T extends Row>(key: string, mutate: (row: T) => void): void {
      const id = ids.idOf(key)
      const row = (rows.get(key) ?? { key, ...(id && { id }) }) as T
      mutate(row)
      rows.set(key, row)
      disk.put(row)
    },
    /** The backend has it under this id. */
    adopt(row: NodeRow | EdgeRow, id: string): void {
      row.id = id
      delete row.create
      ids.learn(row.key, id)
      onBoard.add(id)
      keep(row)
      if (isNodeRow(row)) tellLines(row.key.slice(2), id)
    },
    resolve: (key: string, stored: StoredNode) => settle(key, ({ resolve }) => resolve(stored)),
    reject: (key: string, error: unknown) => settle(key, ({ reject }) => reject(error)),
    /** Resolves once the backend has all of the record; rejects when it refuses a change. */
    settled(key: string): Promise<StoredNode> {
      const promise = new Promise<StoredNode>((resolve, reject) => {
        settlers.set(key, [...(settlers.get(key) ?? []), { resolve, reject }])
      })
      // Whoever asked may have left.
      promise.catch(() => {})
      return promise
    },
  }
}

export type RowStore = ReturnType<typeof createRowStore>
