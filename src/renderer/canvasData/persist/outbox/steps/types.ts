import type { DelayedChange } from '../../types'

/** One request, with what its answer means for the changes that wait. */
export interface Step {
  change: DelayedChange
  /** The keys of what it is about; no other request about them goes out meanwhile. */
  about: string[]
  /** Those among them that it edits, when it isn't all. */
  edits?: string[]
  /** It may take long, and changes nothing of the canvas. */
  isUpload?: true
  run(): Promise<void>
  /** The backend won't have it. */
  refuse(error: Error): void
}
