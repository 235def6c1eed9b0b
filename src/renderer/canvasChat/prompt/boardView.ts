import { inferImageMediaTypeFromUrl } from '../../../shared/previewableMedia'
import { ensureSignedUrl } from '../../canvasData/assets/signedUrls'
import type { CanvasMaterial } from '../../canvasData/chat/types'
import type { UploadedAttachment } from '../../composer/attachments/sendPayload'
import type { ChatFileRef } from '../../conversation/chatTurn'
import { t } from '../../i18n'
import { encodeMaterialPath } from '../materials/materialPaths'
import { materialsOfMessage } from '../materials/materialsOfMessage'
import type { CanvasChatState } from '../workspace/types'
import { buildCanvasContext } from './canvasContext'
import { buildSourceReferenceBundle } from './sourceReferences'
import type { SourceReferences } from './sourceReferences'
import { stageKeyOf } from './stageMeta'

/** What a message tells of the board, as it was when the message was written. */
export interface BoardView {
  /** Key of the active design stage. */
  stage: string
  context: string
  sources: SourceReferences
  /** Chosen pictures, which the agent gets with the message. */
  pictures: UploadedAttachment[]
  /** Other chosen materials, of which the bubble shows the names. */
  cards: ChatFileRef[]
}

const isPicture = ({ type, imageUrl }: CanvasMaterial) => type === 'image' && imageUrl !== ''

/** Each once, however often it lies on the board. */
function picturesOf(materials: CanvasMaterial[]): UploadedAttachment[] {
  const pictures = materials.filter(isPicture).map(({ title, imageUrl }) => ({
    name: title || t('canvas.material.fallbackMaterial'),
    size: 0,
    type: 'image' as const,
    uri: imageUrl,
    mimeType: inferImageMediaTypeFromUrl(imageUrl) ?? 'image/png',
  }))
  return pictures.filter(({ uri }, place) => pictures.findIndex((one) => one.uri === uri) === place)
}

export function viewBoard(state: CanvasChatState): BoardView {
  const chosen = state.materials.value
  const pictures = picturesOf(chosen)
  return {
    stage: stageKeyOf(state.activeStage.value),
    context: buildCanvasContext(state, new Set(pictures.map(({ uri }) => uri))),
    sources: buildSourceReferenceBundle(materialsOfMessage(state)),
    pictures,
    cards: chosen
      .filter((material) => !isPicture(material))
      .map(({ id, title }) => ({ name: title, filePath: encodeMaterialPath(id) })),
  }
}

/** Pictures whose address has run out can't be seen by anybody. */
export async function withFreshAddresses(board: BoardView): Promise<BoardView> {
  const text = JSON.stringify(board)
  // Links in a note are its author's own.
  const pictures = [...board.sources.images, ...board.pictures.map(({ uri }) => uri)]
  const addresses = [...new Set(pictures)].filter((address) => /^https?:/i.test(address))
  const fresh = await Promise.all(addresses.map(ensureSignedUrl))
  const renewed = addresses.reduce(
    (rest, old, place) => rest.replaceAll(old, () => fresh[place]!),
    text,
  )
  return JSON.parse(renewed) as BoardView
}
