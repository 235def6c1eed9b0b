import { onScopeDispose, watch } from 'vue'
import type { Ref } from 'vue'
import { CARD_DRAG_TYPE } from '../../canvasData/chat/types'
import { readPocketDrag } from '../../pocket/pocketDrag'
import type { PocketHandle } from '../../pocket/types'
import type { EditorBoard } from '../editor/types'
import { useChatCards } from './useChatCards'
import { useNoteCards } from './useNoteCards'
import { usePaste } from './usePaste'
import { usePictureCards } from './usePictureCards'
import { usePocketCards } from './usePocketCards'

interface EditorLife {
  isShown: Ref<boolean>
  isReady: Ref<boolean>
}

/** Every way by which cards come onto the board, and from it into the chat. */
export function useMaterials(
  board: EditorBoard,
  pocketHandle: Readonly<Ref<PocketHandle | null>>,
  { isShown, isReady }: EditorLife,
) {
  const pictures = usePictureCards(board)
  const notes = useNoteCards(board)
  const pocket = usePocketCards(board, pocketHandle)
  const chat = useChatCards(board)
  usePaste(board, () => isShown.value && isReady.value, { ...pictures, ...notes })
  watch(board.isLoaded, pocket.readDetails)

  // Also for pictures whose upload was still waiting when the canvas was opened.
  board.persist.onStored((temporaryId, { image_url }) => {
    const card = image_url && board.findNode(temporaryId)
    if (!card || card.data.image_url) return
    board.updateNodeData(temporaryId, { image_url, meta: { ...card.data.meta, image_url } })
  })
  board.persist.onRefused((temporaryId) => {
    const card = board.findNode(temporaryId)
    const isTyped = board.cardInUse.value?.id === temporaryId
    const stays = card?.type === 'note' && (isTyped || Boolean(card.data.content))
    if (card && !stays) board.removeNodes([temporaryId])
    return stays
  })
  onScopeDispose(() => {
    for (const { data } of board.nodes.value)
      if (data.preview_url) URL.revokeObjectURL(data.preview_url)
  })

  return {
    addFiles: pictures.addFiles,
    addNote: notes.addNote,
    addFromPocket: pocket.add,
    pocketDetails: pocket.details,
    addSelectedToChat: chat.addSelected,
    drop({ dataTransfer, clientX: x, clientY: y }: DragEvent): void {
      if (!isReady.value) return
      const place = board.toBoardPoint({ x, y })
      const card = dataTransfer?.getData(CARD_DRAG_TYPE)
      const image = readPocketDrag(dataTransfer)
      if (card) chat.drop(card, place)
      else if (image) pocket.drop(image, place)
    },
  }
}
