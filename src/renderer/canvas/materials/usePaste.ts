import { useEventListener } from '@vueuse/core'
import { MOST_LETTERS } from '../../canvasData/board/readBoard'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import type { EditorBoard } from '../editor/types'
import { pastePoint } from './boardPlaces'
import { choosePictures } from './pictureFiles'
import type { useNoteCards } from './useNoteCards'
import type { usePictureCards } from './usePictureCards'

const TEXT_FIELD = 'input, textarea, [contenteditable]:not([contenteditable="false"])'

type Makers = Pick<ReturnType<typeof usePictureCards>, 'addPicture'> &
  Pick<ReturnType<typeof useNoteCards>, 'pasteNote'>

/** What is pasted anywhere but into a text becomes cards. */
export function usePaste(board: EditorBoard, isListening: () => boolean, makers: Makers): void {
  function paste(data: DataTransfer): void {
    const text = data.getData('text/plain').trim()
    const tooLarge = 'canvas.material.imagePasteTooLarge'
    const pictures = choosePictures([...data.files], tooLarge, text !== '')
    if (text.length > MOST_LETTERS) return showToast(t('canvas.material.textTooLong'), 'warning')
    const count = pictures.length + Number(text !== '')
    if (!count || !board.canAddCards(count)) return
    board.deselect()
    pictures.forEach((file, index) => {
      const position = pastePoint(board, index)
      makers.addPicture({ file, index, position, origin: 'paste-img' })
    })
    if (text) makers.pasteNote(pastePoint(board, pictures.length), text)
  }

  useEventListener(document, 'paste', (event) => {
    const focused = document.activeElement
    // Whatever covers the page makes it inert.
    const isCovered = !isListening() || board.element.value?.closest('[inert]')
    if (isCovered || !focused || focused.closest(TEXT_FIELD) || !event.clipboardData) return
    event.preventDefault()
    paste(event.clipboardData)
  })
}
