import type { ArtifactEdit } from '../conversation/chatTurn'
import type { WorkspaceListing } from '../conversation/artifacts/workspaceListing'
import type { PreviewState } from './previews'

export type TabName = 'artifact' | 'changes'

/** One file of a task, as its turns recorded it. */
export interface ArtifactStoreItem {
  path: string
  name: string
  /** Files that the task made are artifacts, all others changes. */
  kind: 'artifact' | 'change'
  lastOp: 'create' | 'edit'
  /** Oldest first. */
  edits?: ArtifactEdit[]
  /** Of a changed file that a turn had made: what it held then. */
  firstText?: string
  addedLines?: number
  removedLines?: number
}

/** What the chat page hands over whenever the turns' files change. */
export interface ArtifactState {
  artifacts: ArtifactStoreItem[]
  /** Every file, those that the task made included. */
  changes: ArtifactStoreItem[]
}

/** An opened file, which stays at hand in the header. */
export interface PreviewPill {
  path: string
  /** The tab it was opened from, which decides how it opens again. */
  kind: TabName
}

/** Everything that one mounted panel knows. */
export interface PanelState extends PreviewState {
  readonly previewEl: HTMLElement
  /** The element that the panel stands in, and its class while it does. */
  readonly pageEl: HTMLElement
  readonly pageModifier: string
  readonly artifactListEl: HTMLElement
  readonly changesListEl: HTMLElement

  artifactState: ArtifactState
  /** The last listing that can be trusted; null while nobody can say which files exist. */
  listing: WorkspaceListing | null
  /** Lines of the files that the task made, by path and time. */
  readonly lineCounts: Map<string, number>

  artifactSyncing: boolean
  syncStableTimer?: ReturnType<typeof setTimeout>
  lastSyncSignature: string | null
  /** What each list has, also the rows that wait for "show more". */
  readonly lists: Record<TabName, ArtifactStoreItem[]>

  pills: PreviewPill[]
  /** When the shown file was last written, as far as a listing had told when it was opened. */
  previewingMtime?: number
  openedAt: number
  /** Set while the panel shows what was changed in the file, and not the file itself. */
  shownChange?: ArtifactStoreItem
  /** The file that was open when the task was left opens again after the first listing. */
  pendingRestorePreview: boolean
  width: number
  /** Undone when the panel goes. */
  readonly cleanups: (() => void)[]
}
