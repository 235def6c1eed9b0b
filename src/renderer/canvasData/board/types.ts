import type { NodeMeta, QuestionItem } from '../records'
import type { Stage } from '../stages/doubleDiamond'

/** What a card shows: its stored fields, over which its `meta` is laid. Stage columns show a stage. */
export interface BoardNodeData extends Omit<NodeMeta, 'question_items'>, Partial<Stage> {
  label?: string
  title?: string
  content?: string
  width?: number
  height?: number
  scale?: number
  /** "double_diamond:" and a stage key; empty outside every column. */
  stage?: string
  question_items?: QuestionItem[]
  is_loading?: boolean
  /** The user's own copy of a picture, until its `image_url` can be shown. */
  preview_url?: string
  meta?: NodeMeta
}

export interface BoardNode {
  /** The stored id as text; until the backend has given one, a temporary id. */
  id: string
  type: 'note' | 'image' | 'ai_card' | 'container'
  position: { x: number; y: number }
  data: BoardNodeData
  style?: { width?: string; minHeight?: string }
  zIndex?: number
  selected?: boolean
}

export interface BoardEdge {
  id: string
  source: string
  target: string
  sourceHandle: string | null
  targetHandle: string | null
  type: 'default'
  animated: false
  data?: { edge_type: string }
}

/** Temporary ids, and those of stage columns, are no numbers. */
export const isStoredId = (id: string): boolean => Boolean(Number(id))
