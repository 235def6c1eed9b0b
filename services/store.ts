import path from 'node:path'
import { readKept } from '../src/files/readKept'
import { writeWhole } from '../src/files/writeWhole'
import { isRecord } from '../src/shared/isRecord'

/** Records without a prototype: a key that a request brings finds what was stored and nothing else. */
const copy = (value: object) =>
  JSON.parse(JSON.stringify(value), (_key, part) =>
    isRecord(part) ? Object.assign(Object.create(null), part) : part,
  )

/** A named record on disk that outlives a restart. */
export function createStore<T extends object>(dataDir: string, name: string, initial: T) {
  const file = path.join(dataDir, `${name}.json`)
  const value: T = copy({ ...initial, ...readKept(file, isRecord) })
  return {
    get: (): T => value,
    change<R>(change: (current: T) => R): R {
      const result = change(value)
      writeWhole(file, JSON.stringify(value))
      return result
    },
  }
}
