import type { NewCanvasNode } from '../records'
import type { BoardNode } from './types'

/** A card of the board as it would be created anew. */
export function toRecord({ type, position, data }: BoardNode): NewCanvasNode {
  const { title, content, image_url, width, height, scale, stage, meta } = data
  const node_type = type === 'note' ? 'user_note' : type
  const place = { position_x: position.x, position_y: position.y, width, height, scale, stage }
  // A board's own records can't be kept on disk.
  return JSON.parse(JSON.stringify({ node_type, title, content, image_url, ...place, meta }))
}
