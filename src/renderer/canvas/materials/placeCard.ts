import type { BoardNode, BoardNodeData } from '../../canvasData/board/types'
import type { NewPicture } from '../../canvasData/persist/types'
import type { NewCanvasNode } from '../../canvasData/records'
import type { EditorBoard, Point } from '../editor/types'
import { freePlace } from './boardPlaces'

/** A card that the user lays, and what is to be stored of it. */
interface LaidCard {
  temporaryId: string
  type: BoardNode['type']
  /** Of its upper left corner, on the board. */
  position: Point
  width: number
  /** What the card shows. */
  data: BoardNodeData
  /** What is stored of it, beside its place and size. */
  record: Partial<NewCanvasNode> & Pick<NewCanvasNode, 'node_type'>
  /** Goes to the storage first. */
  picture?: NewPicture
}

/** Puts a new card on the board and has it stored. */
export function placeCard(board: EditorBoard, card: LaidCard): void {
  const { temporaryId, type, width, data, record, picture } = card
  const position = freePlace(board, card.position)
  const stage = board.computeStageForPosition(position.x, position.y, width)
  board.addNodes([
    {
      id: temporaryId,
      type,
      position,
      style: { width: `${width}px` },
      selected: true,
      data: { ...data, width, stage },
    },
  ])
  const place = { position_x: position.x, position_y: position.y, width, stage }
  void board.persist.persistCreateNode(temporaryId, { ...record, ...place }, picture)
}
