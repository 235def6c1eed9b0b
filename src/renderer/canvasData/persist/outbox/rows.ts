import type { NewCanvasNode, NodeUpdates } from '../../records'
import type { NewPicture } from '../types'

/** A creation that has left once without an answer may have arrived. */
interface Creation {
  isSent?: true
}

/** What the backend doesn't know yet of one card. Only the newest value of each field is kept. */
export interface NodeRow {
  /** "n:" and the id under which the board first knew it. */
  key: string
  /** As soon as the backend has given one. */
  id?: string
  create?: Creation & { node: NewCanvasNode; picture?: NewPicture; failedUploads?: number }
  position?: { x: number; y: number }
  stage?: { value: string }
  updates?: NodeUpdates
  isDeleted?: true
}

export interface EdgeEnds {
  source: string
  target: string
  sourceHandle: string | null
  targetHandle: string | null
}

export interface EdgeRow {
  /** "e:" and the id under which the board first knew it. */
  key: string
  id?: string
  create?: Creation & { edge: EdgeEnds }
  isDeleted?: true
}

export interface CanvasRow {
  key: 'canvas'
  title?: { value: string }
  cover?: { value: string }
  scaffold?: { type: string; layout?: string }
}

export type Row = NodeRow | EdgeRow | CanvasRow

export const isNodeRow = (row: Row): row is NodeRow => row.key.startsWith('n:')
export const isEdgeRow = (row: Row): row is EdgeRow => row.key.startsWith('e:')

const hasNothing = ({ key: _key, id: _id, ...changes }: Partial<NodeRow>) =>
  Object.values(changes).every((change) => change === undefined)

/** Everything of it has arrived. */
export const isDone = (row: Row): boolean => hasNothing(row as Partial<NodeRow>)
