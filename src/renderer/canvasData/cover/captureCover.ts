import { cloneCard } from './cloneCard'
import { createFrame } from './createFrame'

/** Half of the size on screen. */
const SCALE = 0.5
const BACKGROUND = '#f5f5f5'
/** So many that a board of hundreds never holds up the page. */
const CARDS_AT_ONCE = 40

/** Most cards of a large board lie outside its view. */
function findSeen(board: HTMLElement): HTMLElement[] {
  const view = board.getBoundingClientRect()
  return [...board.querySelectorAll<HTMLElement>('.vue-flow__node')].filter((card) => {
    const { left, right, top, bottom } = card.getBoundingClientRect()
    return right > view.left && left < view.right && bottom > view.top && top < view.bottom
  })
}

/** The cards as they lie on screen, without lines and tools; undefined when there is nothing to see. */
export async function captureCover(editor: HTMLElement): Promise<Blob | undefined> {
  const board = editor.querySelector<HTMLElement>('.vue-flow') ?? editor
  const seen = findSeen(board)
  // The user looks at an empty place, or has left.
  if (seen.length === 0) return undefined
  const frame = createFrame(board)
  const surface = document.createElement('canvas')
  surface.width = Math.round(frame.width * SCALE)
  surface.height = Math.round(frame.height * SCALE)
  const pen = surface.getContext('2d')!
  pen.fillStyle = BACKGROUND
  pen.fillRect(0, 0, surface.width, surface.height)
  // All at once, as the user may move them while the cover is drawn.
  const cards = seen.map((card) => cloneCard(card, SCALE))
  for (let start = 0; start < cards.length; start += CARDS_AT_ONCE) {
    const group = cards.slice(start, start + CARDS_AT_ONCE)
    for (const { embedPictures } of group) await embedPictures()
    const picture = await frame.picture(group.map(({ copy }) => copy))
    pen.drawImage(picture, 0, 0, surface.width, surface.height)
  }
  return new Promise((resolve) => surface.toBlob((blob) => resolve(blob ?? undefined)))
}
