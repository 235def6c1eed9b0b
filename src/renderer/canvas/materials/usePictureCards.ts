/*
 * Puts image files on the canvas as cards that show at once from an object URL, while placeCard
 * gets the file and its upload name. addFiles chooses the usable files, asks for room for the
 * whole batch and lays them in a row around the view's centre; addPicture then builds each card.
 */
import { SOURCE_LABEL_LOCAL } from '../../canvasData/cards/sourceLabels'
import { extensionOf } from '../../canvasData/assets/uploadAsset'
import { t } from '../../i18n'
import { showToast } from '../../ui'
import type { EditorBoard, Point } from '../editor/types'
import { shift, viewCentre } from './boardPlaces'
import { choosePictures } from './pictureFiles'
import { placeCard } from './placeCard'

const WIDTH = 240
const STEP = 260

interface LocalPicture {
  file: File
  index: number
  position: Point
  origin: 'temp' | 'paste-img'
}

/** Pictures from the user's own machine. */
export function usePictureCards(board: EditorBoard) {
  function addPicture({ file, index, position, origin }: LocalPicture): void {
    // The storage takes no empty file, however often it is offered.
    if (!file.size) return showToast(t('canvas.errors.vamboUploadFailed'), 'error')
    // The index keeps ids apart when several pictures are added within the same millisecond.
    const temporaryId = `${origin}-${Date.now()}-${index}`
    const title = file.name || t('canvas.material.pasteImage')
    const kind = origin === 'temp' ? 'img' : 'paste'
    const uploadName = `canvas-${kind}-${board.canvasId}-${Date.now()}-${index}.${extensionOf(file.name)}`
    placeCard(board, {
      temporaryId,
      type: 'image',
      position,
      width: WIDTH,
      data: {
        image_url: '',
        preview_url: URL.createObjectURL(file),
        label: title,
        title,
        source_label: SOURCE_LABEL_LOCAL,
      },
      record: {
        node_type: 'image',
        title,
        scale: 1,
        meta: { source_label: SOURCE_LABEL_LOCAL },
      },
      picture: { file, uploadName },
    })
  }

  function addFiles(files: File[]): void {
    const pictures = choosePictures(files, 'canvas.material.imageTooLarge')
    // Room is asked for the batch as a whole: when it is refused, no card is placed and the
    // selection stays.
    if (!pictures.length || !board.canAddCards(pictures.length)) return
    board.deselect()
    const centre = viewCentre(board)
    pictures.forEach((file, index) => {
      // Three pictures get x offsets of -120, 140 and 400: the first is centred, and STEP leaves
      // 20 free between cards.
      const position = shift(centre, index * STEP - WIDTH / 2, -100)
      addPicture({ file, index, position, origin: 'temp' })
    })
  }

  return { addPicture, addFiles }
}
