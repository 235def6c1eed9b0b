import type { EditorBoard, Point } from '../editor/types'
import { shift, viewCentre } from './boardPlaces'
import { placeCard } from './placeCard'

const WIDTH = 180

export function useNoteCards(board: EditorBoard) {
  function place(temporaryId: string, position: Point, content: string): void {
    const record = content ? { title: '', content } : { scale: 1 }
    placeCard(board, {
      temporaryId,
      type: 'note',
      position,
      width: WIDTH,
      data: { content },
      record: { node_type: 'user_note', ...record },
    })
  }

  return {
    /** An empty one, to write on at once. */
    addNote(): void {
      if (!board.canAddCards()) return
      const id = `temp-note-${Date.now()}`
      board.deselect()
      place(id, shift(viewCentre(board), -WIDTH / 2, -50), '')
      board.activeTool.value = 'select'
      board.cardInUse.value = { id, use: 'typing' }
    },
    pasteNote: (position: Point, content: string) =>
      place(`paste-note-${Date.now()}`, position, content),
  }
}
