import type { DBSchema } from 'idb'
import { createDatabase } from '../../../classic/storage/createDatabase'
import type { ChangeStore } from './types'

interface Schema extends DBSchema {
  changes: { key: [account: string, canvasId: number, name: string]; value: unknown }
}

const open = createDatabase<Schema>('canvas-changes', 'changes')

/** An empty list sorts behind every text. */
const rangeOf = (account: string, canvasId: number) =>
  IDBKeyRange.bound([account, canvasId, ''], [account, canvasId, []])

export function createChangeStore(account: string, canvasId: number): ChangeStore {
  return {
    async read() {
      const changes = (await open()).transaction('changes').store
      const range = rangeOf(account, canvasId)
      const [keys, values] = await Promise.all([changes.getAllKeys(range), changes.getAll(range)])
      return keys.map(([, , name], index) => [name, values[index]])
    },
    readOne: async (name) => (await open()).get('changes', [account, canvasId, name]),
    async write(changes) {
      const transaction = (await open()).transaction('changes', 'readwrite')
      for (const [name, value] of changes) {
        const key: Schema['changes']['key'] = [account, canvasId, name]
        // A failed write ends the transaction, whose promise tells.
        void (
          value === undefined ? transaction.store.delete(key) : transaction.store.put(value, key)
        ).catch(() => {})
      }
      // A page that is left before it has said so loses what it wrote.
      transaction.commit()
      await transaction.done
    },
  }
}

/** A canvas that is gone takes along what waits for it. */
export async function forgetChanges(account: string, canvasId: number): Promise<void> {
  await (await open()).delete('changes', rangeOf(account, canvasId))
}
