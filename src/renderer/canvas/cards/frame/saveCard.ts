import { toRecord } from '../../../canvasData/board/toRecord'
import type { NodeUpdates } from '../../../canvasData/records'
import type { EditorBoard } from '../../editor/types'

/** Stores what the user has changed on a card itself, which shows it already. */
export function saveCard(board: EditorBoard, id: string, updates: NodeUpdates): void {
  const card = board.findNode(id)
  const isWritten = 'content' in updates || 'title' in updates
  board.persist
    .persistNodeUpdates(id, updates, isWritten && card ? toRecord(card) : undefined)
    .catch((error: Error) => console.warn('[CanvasEditor] updateNode failed:', error.message))
}
