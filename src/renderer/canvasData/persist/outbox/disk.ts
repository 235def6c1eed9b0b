/*
 * Keeps rows in one IndexedDB store, under keys made of account, canvas and row key. The
 * connection is opened at first use and then shared. Writing and removing return at once and only
 * warn when they fail, and a failed `load` gives an empty list, so callers never have to handle an
 * error from here.
 */
import { openDB } from 'idb'
import type { DBSchema, IDBPDatabase } from 'idb'
import type { Row } from './rows'

interface OutboxSchema extends DBSchema {
  changes: { key: string; value: Row }
}

/** Where changes wait that the backend has not confirmed, by account and canvas. */
export interface Disk {
  load(): Promise<Row[]>
  put(row: Row): void
  remove(key: string): void
}

let opened: Promise<IDBPDatabase<OutboxSchema>> | undefined

/**
 * A failed opening or a terminated connection clears `opened`, so the next call tries anew instead
 * of getting the same failure again.
 */
const open = () =>
  (opened ??= openDB<OutboxSchema>('canvas-outbox', 1, {
    upgrade: (database) => void database.createObjectStore('changes'),
    terminated: () => (opened = undefined),
  }).catch((error: unknown) => {
    opened = undefined
    throw error
  }))

/** A disk that is full or closed costs the safety net, not the work. */
const warn = (error: unknown) => console.warn('[canvas-outbox] not kept on disk:', error)

const prefixOf = (account: string, canvasId: number) => `${account}/${canvasId}/`

/**
 * The slash at the end of the prefix keeps canvases apart: the range for `a/7/` does not reach the
 * keys under `a/70/`.
 */
const rangeOf = (prefix: string) => IDBKeyRange.bound(prefix, `${prefix}\uffff`)

export function createDisk(account: string, canvasId: number): Disk {
  const prefix = prefixOf(account, canvasId)
  return {
    load: () =>
      open()
        .then((database) => database.getAll('changes', rangeOf(prefix)))
        .catch((error: unknown) => {
          warn(error)
          return []
        }),
    put: (row) =>
      void open()
        .then((database) => database.put('changes', row, prefix + row.key))
        .catch(warn),
    remove: (key) =>
      void open()
        .then((database) => database.delete('changes', prefix + key))
        .catch(warn),
  }
}

export const forgetOnDisk = (account: string, canvasId: number): void =>
  void open()
    .then((database) => database.delete('changes', rangeOf(prefixOf(account, canvasId))))
    .catch(warn)
