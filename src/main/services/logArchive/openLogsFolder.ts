/*
 * Answers a request to see the logs. It waits for an archive and shows it in the file manager, or
 * turns to the log folder if that fails. Failures come back as a result and are logged, so callers
 * check the success field.
 */
import { getShell } from '../../../shell'
import { hostLog } from '../log/hostLog'
import { logArchiveConfig } from './config'
import { packageLogsDeduped } from './packageLogs'

type OpenLogsResult = { success: true; zipPath: string } | { success: false; error: string }

/** Shows a fresh archive of the logs, or the folder itself when packing fails. */
export async function openLogsFolder(): Promise<OpenLogsResult> {
  const { logDir } = logArchiveConfig()
  if (!logDir) {
    const error = 'log archive config is not ready'
    hostLog.warn('[LogArchive]', error)
    return { success: false, error }
  }
  const { opener } = getShell()
  try {
    const zipPath = await packageLogsDeduped()
    opener.showItemInFolder(zipPath)
    return { success: true, zipPath }
  } catch (failure) {
    const error = (failure as Error).message
    hostLog.warn('[LogArchive]', 'archive failed, opening logs dir instead', { logDir, error })
    // A rejection is turned into true, so that it and an error text in the answer lead to the same
    // last resort.
    const failed = await opener.openPath(logDir).catch(() => true)
    if (failed) opener.showItemInFolder(logDir)
    return { success: false, error }
  }
}
