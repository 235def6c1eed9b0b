/*
 * Keeps the backend's preset slugs in memory and in a JSON file for each user. A read tries
 * memory, then the user's file, then the file without a user, and ends with an empty set. A write
 * sets memory first, so the new list holds even when the disk refuses it.
 */
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../../../files/writeWhole'
import { getShell } from '../../../../shell'
import { getCurrentUserId } from '../../auth/signedIn'
import { hostLog } from '../../log/hostLog'

const fileOf = (userId: string) =>
  path.join(
    getShell().paths.userData,
    userId ? `init-install-slugs-${encodeURIComponent(userId)}.json` : 'init-install-slugs.json',
  )

/**
 * A stored `[]` gives an empty set, not undefined, so the fallback file isn't asked.
 */
function readSlugs(file: string): Set<string> | undefined {
  try {
    const list: unknown = JSON.parse(readFileSync(file, 'utf8'))
    if (!Array.isArray(list)) return undefined
    hostLog.debug(`[Skills] 从缓存加载预置 slug ${list.length} 个 (${path.basename(file)})`)
    return new Set(list.map(String))
  } catch {
    return undefined
  }
}

/** What the backend last listed for a user; the list without a user stands in for a missing one. */
export const loadInitInstallSlugs = (userId: string): Set<string> =>
  readSlugs(fileOf(userId)) ?? readSlugs(fileOf('')) ?? new Set()

let current: ReadonlySet<string> | undefined

export const getInitInstallSlugs = (): ReadonlySet<string> =>
  (current ??= loadInitInstallSlugs(getCurrentUserId()))

export function setInitInstallSlugs(slugs: ReadonlySet<string>, userId: string): void {
  current = slugs
  try {
    writeWhole(fileOf(userId), JSON.stringify([...slugs]))
  } catch {
    // The next synchronisation writes it again.
  }
}
