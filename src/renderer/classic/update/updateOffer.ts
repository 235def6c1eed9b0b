export interface UpdateOffer {
  currentVersion: string
  latestVersion: string
  releaseNotes: string
  downloadUrl: string
  forceUpdate: boolean
  /** The user asked for the check and gets an answer in every case. */
  notifyNoUpdate: boolean
  /** None when the package must still be downloaded. */
  downloadedFilePath?: string
}
