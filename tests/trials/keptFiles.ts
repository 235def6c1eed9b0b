import { existsSync, readdirSync, readFileSync } from 'node:fs'
import path from 'node:path'

/** The browser looks after its own files, old checkpoints make room, and others last a moment. */
const SKIPPED = /^(browser|checkpoints|instance|__tmp_.*|\.staging\..*)$|\.tmp$/

const filesBelow = (folder: string): string[] =>
  readdirSync(folder, { withFileTypes: true }).flatMap((entry) => {
    const file = path.join(folder, entry.name)
    if (SKIPPED.test(entry.name)) return []
    return entry.isDirectory() ? filesBelow(file) : [file]
  })

export const readJson = (file: string) => JSON.parse(readFileSync(file, 'utf8'))

/** Finds files that are lost, empty or unreadable, though nobody deletes any. */
export function createFileCheck(folder: string) {
  const known = new Set<string>()
  return (): string[] => {
    for (const file of filesBelow(folder)) known.add(file)
    return [...known].flatMap((file) => {
      const name = path.relative(folder, file)
      if (!existsSync(file)) {
        known.delete(file)
        return [`${name} is lost`]
      }
      if (file.includes('.damaged-')) return [`${name} was put aside`]
      if (!file.endsWith('.json')) return []
      try {
        readJson(file)
        return []
      } catch {
        return [`${name} is unreadable`]
      }
    })
  }
}
