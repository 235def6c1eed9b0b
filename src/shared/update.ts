export interface UpdateInfo {
  success: true
  hasUpdate: boolean
  latestVersion: string
  downloadUrl: string
  releaseNotes: string
  /** The user may not skip this version. */
  forceUpdate: boolean
  currentVersion: string
  arch: string
}

export interface UpdateFailure {
  success: false
  error: string
}

export type UpdateCheckResult = UpdateInfo | UpdateFailure
export type UpdateDownloadResult = { success: true; path: string } | UpdateFailure
export type UpdateInstallResult = { success: true } | UpdateFailure

export interface DownloadProgress {
  /** -1 when the server announced no length. */
  percent: number
  received: number
  total: number
}
