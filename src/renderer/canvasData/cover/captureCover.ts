/** Not part of a cover: lines, dots and controls. */
const LEFT_OUT = [
  'vue-flow__edges',
  'vue-flow__edge',
  'vue-flow__background',
  'vue-flow__controls',
  'vue-flow__connection',
]

const isShown = (node: HTMLElement) =>
  !LEFT_OUT.some((name) => node.classList?.contains(name)) &&
  !(node instanceof HTMLImageElement && node.src && !node.src.startsWith('data:'))

/** Cards beside the view would take most of the time, and show nowhere. */
function cardsOutside(board: HTMLElement): Set<Element> {
  const view = board.getBoundingClientRect()
  const isOutside = (card: Element) => {
    const { left, right, top, bottom } = card.getBoundingClientRect()
    return right < view.left || left > view.right || bottom < view.top || top > view.bottom
  }
  return new Set([...board.querySelectorAll('.vue-flow__node')].filter(isOutside))
}

/** The board as it stands on screen, at half its size; undefined when there is nothing to see. */
export async function captureCover(board: HTMLElement): Promise<Blob | undefined> {
  const { toBlob } = await import('html-to-image')
  const outside = cardsOutside(board)
  const picture = await toBlob(board, {
    backgroundColor: '#f5f5f5',
    pixelRatio: 0.5,
    skipFonts: true,
    includeQueryParams: true,
    filter: (node) => isShown(node) && !outside.has(node),
  })
  return picture ?? undefined
}
