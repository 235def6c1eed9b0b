/*
 * Builds the names of archives and later finds them again by that same form to delete old ones.
 * Both sides clean the prefix with one function, so a change to the name must be matched in the
 * sweep's pattern.
 */
import { readdirSync, rmSync, statSync } from 'node:fs'
import path from 'node:path'
import { withoutRefused } from '../system/fileName'

const safePrefix = (prefix: string) => withoutRefused(prefix || 'app')

const pad = (value: number) => String(value).padStart(2, '0')

/** Name, local date and local time. */
export function buildArchiveFileName(prefix: string, date: Date): string {
  const day = `${date.getFullYear()}${pad(date.getMonth() + 1)}${pad(date.getDate())}`
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map(pad).join('')
  return `${safePrefix(prefix)}-${day}-${time}.zip`
}

/**
 * A file that vanished meanwhile counts as the oldest instead of breaking the sort.
 */
const modifiedAt = (file: string) => statSync(file, { throwIfNoEntry: false })?.mtimeMs ?? 0

/**
 * A file that cannot be deleted is left out of the sweep's answer and does not stop the others.
 */
const remove = (file: string): boolean => {
  try {
    rmSync(file)
    return true
  } catch {
    return false
  }
}

/** Deletes all but the newest archives and answers what it deleted. */
export function sweepOldArchives(folder: string, prefix: string, keep = 5): string[] {
  const start = `${safePrefix(prefix)}-`
  // The prefix is compared as plain text, since it may hold characters that mean something in a
  // pattern.
  const isArchive = (name: string) =>
    name.startsWith(start) && /^\d{8}-\d{6}\.zip$/.test(name.slice(start.length))
  let names: string[]
  try {
    names = readdirSync(folder)
  } catch {
    return []
  }
  return names
    .filter(isArchive)
    .map((name) => path.join(folder, name))
    .sort((a, b) => modifiedAt(b) - modifiedAt(a))
    .slice(Math.max(0, keep))
    .filter(remove)
}
