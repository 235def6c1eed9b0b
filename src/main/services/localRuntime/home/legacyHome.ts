/*
 * Copies sessions and projection files from an earlier home into the present one and leaves the
 * originals in place. Paths that are empty, equal, missing or already marked are turned away
 * first; then come the sessions, the projections and, last, the marker in the old home. Files that
 * the target has are skipped, so a run that broke off can be repeated.
 */
import { cpSync, existsSync, mkdirSync, readdirSync, renameSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import { messageOf } from '../../../../shared/messageOf'
import { projectionCacheDir } from './zuvPaths'

const LEGACY_MIGRATION_MARKER = '.migrated-to-corvale.json'
const SESSION_FILE = 'session.v4.jsonl.zstd'

interface MigrationOutcome {
  migrated: boolean
  sessions: number
  projections: number
  /** Why nothing was done. */
  reason?: string
}

const entriesOf = (folder: string) =>
  existsSync(folder) ? readdirSync(folder, { withFileTypes: true }) : []

const foldersIn = (folder: string) =>
  entriesOf(folder)
    .filter((entry) => entry.isDirectory())
    .map(({ name }) => name)

/** A copy that a crash cut short never has the name of a whole one. */
function copyWhole(source: string, target: string): void {
  // Lies in the target's own folder, so the rename stays within one file system. A leftover from a
  // broken copy is overwritten by the next try.
  const temporary = `${target}.copying`
  mkdirSync(path.dirname(target), { recursive: true })
  cpSync(source, temporary)
  renameSync(temporary, target)
}

/** What the target has already stays as it is. */
function copyDirWithoutOverwrite(source: string, target: string): void {
  for (const entry of entriesOf(source)) {
    const from = path.join(source, entry.name)
    const to = path.join(target, entry.name)
    // Symbolic links are neither and are left out. An empty folder isn't made either, since
    // folders come into being with their first file.
    if (entry.isDirectory()) copyDirWithoutOverwrite(from, to)
    else if (entry.isFile() && !existsSync(to)) copyWhole(from, to)
  }
}

function copySessions(from: string, to: string): number {
  let count = 0
  for (const group of foldersIn(from))
    for (const id of foldersIn(path.join(from, group))) {
      const source = path.join(from, group, id)
      const target = path.join(to, group, id)
      copyDirWithoutOverwrite(source, target)
      // Counts sessions that are there afterwards, not copies made: one that an earlier, broken
      // run had brought over counts again, while a folder without the session file is copied but
      // not counted.
      if ([source, target].every((one) => existsSync(path.join(one, SESSION_FILE)))) count++
    }
  return count
}

function copyProjections(from: string, to: string): number {
  const missing = entriesOf(from).filter(
    (entry) => entry.isFile() && !existsSync(path.join(to, entry.name)),
  )
  for (const { name } of missing) copyWhole(path.join(from, name), path.join(to, name))
  return missing.length
}

/** Brings the sessions of the runtime's earlier home along, once. */
export function migrateLegacyZuvHome(from: { legacyHome: string; home: string }): MigrationOutcome {
  const { legacyHome, home } = from
  const nothing = (reason: string) => ({ migrated: false, sessions: 0, projections: 0, reason })
  const marker = path.join(legacyHome, LEGACY_MIGRATION_MARKER)
  if (!legacyHome || !home) return nothing('路径缺失')
  if (path.resolve(legacyHome) === path.resolve(home)) return nothing('新旧 home 相同')
  if (!existsSync(legacyHome)) return nothing('无旧版本数据')
  if (existsSync(marker)) return nothing('已迁移过')
  try {
    const sessions = copySessions(path.join(legacyHome, 'sessions'), path.join(home, 'sessions'))
    const projections = copyProjections(projectionCacheDir(legacyHome), projectionCacheDir(home))
    const record = { migratedAt: Date.now(), sessions, projections }
    // Written even when both counts are 0, so an old home with nothing in it isn't searched again.
    writeWhole(marker, `${JSON.stringify(record, null, 2)}\n`)
    return { migrated: sessions + projections > 0, sessions, projections }
  } catch (error) {
    // Reports zeros even if some files were copied. No marker stands yet, so the next call carries
    // on with the rest.
    return nothing(messageOf(error))
  }
}
