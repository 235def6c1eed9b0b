/** The backend's 64-bit ids, which replies give as text or as number. */
export type WireId = string | number

export interface CanvasProject {
  id: WireId
  title: string
  /** Signed, in the private bucket; empty without a cover. */
  thumbnail_url: string
  updated_at: string
}

export interface QuestionItem {
  type: string
  subtitle: string
  title: string
  insight: string
}

export interface NodeMeta {
  /** "dido" for the pocket's pictures, "本地上传" for the user's own, whatever the language. */
  source_label?: string
  image_id?: number
  image_url?: string
  card_source?: 'critique' | 'question'
  card_stage?: string
  source_images?: string[]
  question_items?: QuestionItem[]
  expert_icon?: string
  expert_role?: string
  expert_name?: string
  is_error?: boolean
  error_message?: string
}

export interface NewCanvasNode {
  node_type: 'user_note' | 'image' | 'ai_card'
  title?: string
  content?: string
  image_url?: string
  position_x: number
  position_y: number
  width?: number
  height?: number
  scale?: number
  stage?: string
  meta?: NodeMeta
}

/** Who signs a review; the backend knows experts by number. */
interface CardSigner {
  expert_id: number
  expert_name: string
  expert_color: string
  expert_tint: string
}

/** What comes onto a board. */
export interface NewCard extends NewCanvasNode {
  /** Of a review that was written in the chat. */
  signer?: CardSigner
}

export interface CanvasNode extends Omit<NewCanvasNode, 'meta'> {
  id: WireId
  /** The record, or its JSON text; empty text for none. */
  meta?: NodeMeta | string
}

export interface NewCanvasEdge {
  source_node_id: WireId
  target_node_id: WireId
  source_handle: string | null
  target_handle: string | null
  edge_type: 'manual' | 'auto'
}

export interface CanvasEdge extends NewCanvasEdge {
  id: WireId
}

export interface CanvasDetail {
  title: string
  viewport?: string
  thumbnail_url?: string
  scaffold_type?: string
  scaffold_layout?: string
  nodes: CanvasNode[]
  edges: CanvasEdge[]
}

/** What a card's own fields become; every value is sent as text. */
export type NodeUpdates = Partial<Record<'title' | 'content' | 'width' | 'height', string>>

/** A change of one canvas; fields without their `has_` flag stay. */
export interface CanvasUpdate {
  canvas_id: number
  nodes_upsert?: NodeUpsert[]
  has_title?: true
  title?: string
  has_thumbnail?: true
  thumbnail_url?: string
  has_scaffold_type?: true
  scaffold_type?: string
  has_scaffold_layout?: true
  scaffold_layout?: string
}

export interface NodeUpsert {
  id: number
  has_position_x?: true
  position_x?: number
  has_position_y?: true
  position_y?: number
  has_stage?: true
  /** Empty takes the node out of every stage. */
  stage?: string
}

/** Which agent session belongs to a canvas. */
export interface CanvasRuntimeBinding {
  runtime_id?: string
  sandbox_id: string
  corvale_session_id: string
  /** Fixed with the first binding that names one. */
  runtime_mode?: string
}

export interface QuestionSaveRequest {
  source_node_ids: number[]
  result: { title: string; content: string }
  position_x: number
  position_y: number
  width: number
  meta: NodeMeta
}

export type CritiqueSaveRequest = QuestionSaveRequest & CardSigner
