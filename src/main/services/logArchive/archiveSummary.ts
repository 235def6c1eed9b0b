/*
 * Describes a finished collection as a plain object: the app and machine, the age limit, the files
 * and bytes per root, and the counts of what was left out. It reads no files itself but works from
 * the collected list.
 */
import { getShell } from '../../../shell'
import type { Collection, LogArchiveRoot } from './collectLogFiles'
import type { LogArchiveConfig } from './config'

/** What was taken and what was left, as the archive's first entry. */
export function buildArchiveSummary(
  config: LogArchiveConfig,
  roots: LogArchiveRoot[],
  found: Collection,
  collectMs: number,
) {
  const now = new Date()
  const { appName, appVersion, env, deviceId, maxAgeDays } = config
  // The rest holds the four skip counters, which are copied by name below.
  const { files, totalBytes, rootErrors, ...skipped } = found
  // Seven days are 604,800,000 ms; with a limit of 0 or less this date means nothing, and the
  // summary gives null.
  const cutoff = new Date(now.getTime() - maxAgeDays * 24 * 60 * 60 * 1000)
  return {
    generatedAt: now.toISOString(),
    appName,
    appVersion,
    env,
    deviceId,
    platform: process.platform,
    arch: process.arch,
    shellVersion: getShell().version,
    maxAgeDays,
    cutoff: maxAgeDays > 0 ? cutoff.toISOString() : null,
    roots: roots.map(({ absDir, zipPrefix }) => {
      // The slash keeps a prefix from also matching a longer one that begins alike, as 'logs'
      // would 'logs-old/a.log'.
      const own = files.filter((file) => file.zipPath.startsWith(`${zipPrefix}/`))
      const bytes = own.reduce((sum, file) => sum + file.size, 0)
      return { absDir, zipPrefix, files: own.length, bytes }
    }),
    files: files.length,
    totalBytes,
    skippedByAge: skipped.skippedByAge,
    skippedBySize: skipped.skippedBySize,
    skippedByBudget: skipped.skippedByBudget,
    skippedByType: skipped.skippedByType,
    rootErrors,
    timingsMs: { collect: collectMs },
  }
}
