/*
 * Makes one archive from start to end: it lists the roots, collects files within the limits,
 * builds the summary, writes the zip and then deletes old archives. Callers go through a shared
 * promise, so requests that come during a run join it. A time limit keeps them from waiting
 * without end.
 */
import { mkdirSync } from 'node:fs'
import path from 'node:path'
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { archiveRoots } from './archiveRoots'
import { buildArchiveFileName, sweepOldArchives } from './archiveNames'
import { buildArchiveSummary } from './archiveSummary'
import { collectLogFiles } from './collectLogFiles'
import { logArchiveConfig } from './config'
import { writeZip } from './writeZip'

const PACKAGE_TIMEOUT_MS = 30_000

/** Where users of macOS look for logs; elsewhere beside the folder that holds them. */
function archiveFolder(): string {
  const { home, logs } = getShell().paths
  return process.platform === 'darwin' ? path.join(home, 'Library/Logs') : path.dirname(logs)
}

/** Packs the logs and answers the archive's path. */
async function packageLogs(): Promise<string> {
  // Read once, so that collecting, naming and sweeping all work with the same settings.
  const config = logArchiveConfig()
  if (!config.logDir) throw new Error('log dir is empty')
  const started = Date.now()
  const roots = archiveRoots(config)
  // The settings also serve as limits, as their names for age, file size and total size are the
  // same.
  const found = collectLogFiles(roots, config)
  // The summary is finished before the zip is written because it goes in as the first entry; its
  // timing therefore covers collecting alone.
  const summary = buildArchiveSummary(config, roots, found, Date.now() - started)

  const folder = archiveFolder()
  mkdirSync(folder, { recursive: true })
  const zipPath = path.join(folder, buildArchiveFileName(config.appName, new Date()))
  await writeZip(zipPath, summary, found.files)

  const { skippedByAge, skippedBySize, skippedByBudget } = found
  hostLog.info('[LogArchive]', 'archive created', {
    zipPath,
    files: found.files.length,
    bytes: found.totalBytes,
    skippedByAge,
    skippedBySize,
    skippedByBudget,
    rootErrors: found.rootErrors.length,
    elapsedMs: Date.now() - started,
  })
  // Runs after the new archive is written, so a failed run deletes nothing and the new file counts
  // among those kept.
  const removed = sweepOldArchives(folder, config.appName, config.keepArchives)
  if (removed.length > 0)
    hostLog.info(
      '[LogArchive]',
      'old archives removed',
      removed.map((file) => path.basename(file)),
    )
  return zipPath
}

let running: Promise<string> | undefined

/** One run at a time: whoever asks meanwhile gets the same archive. */
export function packageLogsDeduped(): Promise<string> {
  // A promise settles once, so whichever comes first, the archive, its failure or the time limit,
  // decides the answer for everyone waiting.
  running ??= new Promise<string>((resolve, reject) => {
    const late = () => reject(new Error(`archive timed out after ${PACKAGE_TIMEOUT_MS}ms`))
    const timer = setTimeout(late, PACKAGE_TIMEOUT_MS)
    // The pending timer alone must not keep the process from ending.
    timer.unref()
    packageLogs()
      .then(resolve, reject)
      .finally(() => clearTimeout(timer))
  }).finally(() => (running = undefined))
  // The shared promise is cleared once settled, so a later request packs anew and a failure is not
  // handed out again.
  return running
}
