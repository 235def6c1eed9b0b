import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import path from 'node:path'

/** Records without a prototype: a key that a request brings finds what was stored and nothing else. */
const parse = (text: string) =>
  JSON.parse(text, (_key, value) =>
    value && typeof value === 'object' && !Array.isArray(value)
      ? Object.assign(Object.create(null), value)
      : value,
  )

/** A named record on disk that outlives a restart. */
export function createStore<T extends object>(dataDir: string, name: string, initial: T) {
  const file = path.join(dataDir, `${name}.json`)
  const value: T = parse(JSON.stringify(initial))
  if (existsSync(file))
    try {
      Object.assign(value, parse(readFileSync(file, 'utf8')))
    } catch {
      renameSync(file, `${file}.damaged`)
    }
  return {
    get: (): T => value,
    /** Changes in place and writes the file as a whole. */
    change<R>(change: (current: T) => R): R {
      const result = change(value)
      mkdirSync(dataDir, { recursive: true })
      writeFileSync(`${file}.tmp`, JSON.stringify(value))
      renameSync(`${file}.tmp`, file)
      return result
    },
  }
}
