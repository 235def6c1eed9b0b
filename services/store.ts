import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import path from 'node:path'

/** A named record on disk that outlives a restart. */
export function createStore<T extends object>(dataDir: string, name: string, initial: T) {
  const file = path.join(dataDir, `${name}.json`)
  let value: T
  try {
    value = { ...initial, ...JSON.parse(readFileSync(file, 'utf8')) }
  } catch {
    value = structuredClone(initial)
  }
  return {
    get: (): T => value,
    /** Changes in place and writes the file as a whole. */
    change<R>(change: (current: T) => R): R {
      const result = change(value)
      mkdirSync(dataDir, { recursive: true })
      writeFileSync(`${file}.tmp`, JSON.stringify(value, null, 2))
      renameSync(`${file}.tmp`, file)
      return result
    },
  }
}

export type Store<T extends object> = ReturnType<typeof createStore<T>>
