/*
 * Turns stored canvas rows into the nodes and edges the board draws, with defaults for what a row
 * lacks.
 */
import { isRecord } from '../../../shared/isRecord'
import type { CanvasEdge, CanvasNode, NodeMeta } from '../records'
import { readQuestions } from './readQuestions'
import type { BoardEdge, BoardNode } from './types'

/** Nobody writes so much on a card, and a page that drew much more would stand still. */
export const MOST_LETTERS = 200_000
const DEFAULT_WIDTH = 240
const CARD_WIDTH = 280

/** One card with unreadable details must not keep the others from opening. */
export function readMeta(meta: CanvasNode['meta']): NodeMeta {
  try {
    // An empty string skips `JSON.parse`, which would throw on it, and ends as an empty object
    // like other values that are no record.
    const value: unknown = typeof meta === 'string' && meta ? JSON.parse(meta) : meta
    return isRecord(value) ? value : {}
  } catch {
    return {}
  }
}

export function toBoardNode(node: CanvasNode): BoardNode {
  const meta = readMeta(node.meta)
  const isCard = node.node_type === 'ai_card'
  const content = node.content || ''
  // Questions kept in the details win; the text is read for them only when there are none, and in
  // full, before it is cut.
  const hasOwnQuestions = Boolean(meta.question_items?.length)
  const questions =
    isCard && meta.card_source === 'question' && !hasOwnQuestions && content
      ? readQuestions(content)
      : []
  const title = (node.title || '').slice(0, MOST_LETTERS)
  // An `ai_card` without a width gets 280 in both `data` and `style`. Another node without one
  // gets 240 in `data` but no `style`, so its drawn width isn't fixed.
  const width = node.width || (isCard ? CARD_WIDTH : 0)
  const address = node.image_url || meta.image_url || ''
  // A `blob:` address works only in the page session that made it, so it is passed on as a preview
  // and `image_url` stays empty.
  const isUploaded = !address.startsWith('blob:')
  // Order matters in `data`: the details override the row's values above them, while `is_loading`
  // and the image addresses come later and override the details.
  return {
    id: String(node.id),
    type: node.node_type === 'user_note' ? 'note' : node.node_type,
    position: { x: node.position_x, y: node.position_y },
    data: {
      label: title,
      title,
      content: content.slice(0, MOST_LETTERS),
      width: width || DEFAULT_WIDTH,
      height: node.height || 0,
      scale: node.scale || 1,
      stage: node.stage || '',
      ...meta,
      ...(questions.length > 0 && { question_items: questions }),
      ...(isCard && { is_loading: false }),
      image_url: isUploaded ? address : '',
      ...(!isUploaded && { preview_url: address }),
      meta,
    },
    ...(width && { style: { width: `${width}px` } }),
  }
}

/**
 * An empty handle becomes null as well, not just a missing one.
 */
export const toBoardEdge = (edge: CanvasEdge): BoardEdge => ({
  id: String(edge.id),
  source: String(edge.source_node_id),
  target: String(edge.target_node_id),
  sourceHandle: edge.source_handle || null,
  targetHandle: edge.target_handle || null,
  type: 'default',
  animated: false,
  data: { edge_type: edge.edge_type },
})
