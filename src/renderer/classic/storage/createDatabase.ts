import { openDB } from 'idb'
import type { DBSchema, IDBPDatabase, StoreNames } from 'idb'

/** Opens a database with one store, once for all who use it, and anew when that failed or it was lost. */
export function createDatabase<Schema extends DBSchema>(name: string, store: StoreNames<Schema>) {
  let database: Promise<IDBPDatabase<Schema>> | undefined
  const reopenNextTime = () => void (database = undefined)

  return function open(): Promise<IDBPDatabase<Schema>> {
    database ??= openDB<Schema>(name, 1, {
      upgrade: (created) => void created.createObjectStore(store),
      terminated: reopenNextTime,
    })
    database.catch(reopenNextTime)
    return database
  }
}
