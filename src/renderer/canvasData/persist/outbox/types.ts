import type { NewCanvasNode, NewCard, NodeUpdates } from '../../records'

/** What the backend has not confirmed yet of one card. */
export interface PendingNode {
  /** Until the card is stored, its temporary id. */
  id: string
  /** As it was when it was put on the board; whatever changed since stands beside it. */
  creation?: NewCard
  /** Its picture is still to be uploaded, under this name. */
  uploadName?: string
  position?: { x: number; y: number }
  stage?: string
  updates?: NodeUpdates
  /** How the card looked to whoever wrote on it; it may have been deleted elsewhere. */
  written?: NewCanvasNode
  isDeleted?: true
}

export interface LineEnds {
  source: string
  target: string
  sourceHandle: string | null
  targetHandle: string | null
}

export interface PendingEdge {
  id: string
  creation?: LineEnds
  isDeleted?: true
}

export interface PendingFields {
  title?: string
  thumbnail_url?: string
  scaffold?: { type: string; layout?: string }
}

/** Where the pending changes of one canvas outlive the page. */
export interface ChangeStore {
  read(): Promise<[name: string, value: unknown][]>
  readOne(name: string): Promise<unknown>
  /** All of them or none; undefined removes. */
  write(changes: [name: string, value: unknown][]): Promise<void>
}
