import { pageStore } from '../storage/pageStore'
import { log } from '../text/hostLog'

const LS_DISMISSED_VERSION = 'qf_update_dismissed_version'
const LS_LAST_RELEASE_NOTES = 'qf_update_last_seen_release_notes'
const LS_DOWNLOADED_VERSION = 'qf_update_downloaded_version'
const LS_DOWNLOADED_PATH = 'qf_update_downloaded_path'

export interface DownloadedPackage {
  version: string
  path: string
}

/** What a restart must still know: the skipped version, the notes, the package on disk. */
export function createUpdateRecords() {
  let downloaded: DownloadedPackage | undefined
  const version = pageStore.read(LS_DOWNLOADED_VERSION)
  const path = pageStore.read(LS_DOWNLOADED_PATH)
  if (version && path) {
    downloaded = { version, path }
    log(`[Update] 恢复已下载安装包记录: v${version} → ${path}`)
  }
  return {
    dismissed: () => pageStore.read(LS_DISMISSED_VERSION),
    dismiss: (skipped: string) => pageStore.write(LS_DISMISSED_VERSION, skipped),
    forgetDismissed: () => pageStore.remove(LS_DISMISSED_VERSION),

    /** An update without notes shows the last ones that came. */
    releaseNotes(latest: string): string {
      if (latest) pageStore.write(LS_LAST_RELEASE_NOTES, latest)
      return latest || pageStore.read(LS_LAST_RELEASE_NOTES) || ''
    },

    packageOf: (wanted: string) => (downloaded?.version === wanted ? downloaded.path : undefined),
    keepPackage(kept: DownloadedPackage): void {
      downloaded = kept
      pageStore.write(LS_DOWNLOADED_VERSION, kept.version)
      pageStore.write(LS_DOWNLOADED_PATH, kept.path)
    },
    /** For this run only; the stored record stays until the next package. */
    setPackageAside: () => void (downloaded = undefined),
    forgetPackage(): void {
      downloaded = undefined
      pageStore.remove(LS_DOWNLOADED_VERSION, LS_DOWNLOADED_PATH)
    },
  }
}

export type UpdateRecords = ReturnType<typeof createUpdateRecords>
