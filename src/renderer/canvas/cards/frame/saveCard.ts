import type { NodeUpdates } from '../../../canvasData/records'
import type { EditorBoard } from '../../editor/types'

/** Stores what the user has changed on a card itself, which shows it already. */
export const saveCard = ({ persist }: EditorBoard, id: string, updates: NodeUpdates): void =>
  void persist
    .persistNodeUpdates(id, updates)
    .catch((error: Error) => console.warn('[CanvasEditor] updateNode failed:', error.message))
