import type { Ref } from 'vue'
import type { BoardEdge, BoardNode } from '../board/types'
import type { NewCanvasNode, NewCard, NodeUpdates } from '../records'

export interface CanvasLoadResult {
  title: string
  nodes: BoardNode[]
  edges: BoardEdge[]
  has_thumbnail: boolean
  scaffold_type: string
  scaffold_layout: string
}

/** A picture that goes to the storage before its card goes to the backend. */
export interface NewPicture {
  file: Blob
  /** Begins with "canvas-img-" or "canvas-paste-". */
  uploadName: string
}

export interface StoredNode {
  id: string
  /** The uploaded picture's address. */
  image_url?: string
}

/**
 * Keeps one open canvas stored. Nothing that it was given is lost: what the backend has not
 * confirmed yet is kept on disk, and goes out again later, also after a restart.
 *
 * Nodes and edges may be named by their temporary ids for as long as the editor lives; whatever
 * is asked of them goes out once the backend has given theirs.
 *
 * The promises wait through absences of the backend. They reject only when it refuses the change.
 */
export interface CanvasPersist {
  loadCanvas(): Promise<CanvasLoadResult>

  persistCreateNode(temporaryId: string, node: NewCard, picture?: NewPicture): Promise<StoredNode>
  persistDeleteNode(id: string): Promise<unknown>
  persistBatchDeleteNodes(ids: string[]): Promise<unknown>
  persistCreateEdge(temporaryId: string, edge: BoardEdge): Promise<StoredNode>
  persistDeleteEdge(id: string): Promise<unknown>
  persistScaffold(scaffoldType: string, layout?: string): Promise<unknown>
  /**
   * A card's own edits: caption, text, size. The newest value of each field wins. A card that was
   * deleted elsewhere comes back for what is written on it.
   */
  persistNodeUpdates(id: string, updates: NodeUpdates, written?: NewCanvasNode): Promise<unknown>

  markNodePositionDirty(id: string, x: number, y: number): void
  markNodeStageDirty(id: string, stage: string): void
  markTitleDirty(title: string): void
  /** Goes out with `persistScaffold`, which may follow after more changes. */
  markScaffoldDirty(scaffoldType: string, layout: string): void
  markThumbnailDirty(address: string): void

  flushDirty(): Promise<void>
  flushUntilClean(): Promise<void>
  cancelDebounce(): void
  beaconFlush(): void
  /** Something is on its way or about to leave; not what waits for another try. */
  hasPendingChanges(): boolean
  /** Waits for what is on its way, at most 30 seconds. */
  waitForInstant(): Promise<void>

  /** Changes wait, and the network is away. */
  isOffline: Readonly<Ref<boolean>>
  /** Called once for each change that could not go out yet, with the failure's text. */
  onDelayed(report: (change: DelayedChange, message: string) => void): void
  /** Called for each new card that won't be taken, with what its user is told; answers whether it stays, for the words on it. */
  onRefused(ask: (temporaryId: string) => boolean): void
  /** Called for each card that was deleted elsewhere and is made anew; its lines have to be, too. */
  onRevived(report: (id: string) => void): void
  /** Called for each card and line once it has its stored id, also for those of an earlier visit. */
  onStored(report: (temporaryId: string, stored: StoredNode) => void): void

  captureThumbnail(board: HTMLElement): Promise<void>
  /** Lets go of timers and listeners; what is on its way goes on. */
  dispose(): void
}

export type DelayedChange =
  | 'createNode'
  | 'deleteNode'
  | 'createEdge'
  | 'deleteEdge'
  | 'scaffold'
  | 'nodeUpdates'
  | 'canvasUpdate'
