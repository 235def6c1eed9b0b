import { inlineImages } from './inlineImages'

/** Not part of a cover: lines, dots and controls, and icons, which are words without their font. */
const LEFT_OUT = [
  'vue-flow__edges',
  'vue-flow__edge',
  'vue-flow__background',
  'vue-flow__controls',
  'vue-flow__connection',
  'material-symbols-rounded',
]

const CARD = '.vue-flow__node'

/** Most cards of a large board lie outside its view, and would cost seconds for nothing. */
function findSeen(board: HTMLElement): Set<Element> {
  const view = board.getBoundingClientRect()
  const isSeen = (card: Element) => {
    const { left, right, top, bottom } = card.getBoundingClientRect()
    return right > view.left && left < view.right && bottom > view.top && top < view.bottom
  }
  return new Set([...board.querySelectorAll(CARD)].filter(isSeen))
}

/** The board as it stands on screen, at half its size; undefined when there is nothing to see. */
export async function captureCover(editor: HTMLElement): Promise<Blob | undefined> {
  const { toBlob } = await import('html-to-image')
  // Without the tools around it.
  const board = editor.querySelector<HTMLElement>('.vue-flow') ?? editor
  const seen = findSeen(board)
  // The user looks at an empty place, or has left.
  if (seen.size === 0) return undefined
  const restore = await inlineImages([...seen].flatMap((card) => [...card.querySelectorAll('img')]))
  const isShown = (node: HTMLElement) =>
    (!node.matches?.(CARD) || seen.has(node)) &&
    !LEFT_OUT.some((name) => node.classList?.contains(name)) &&
    !(node instanceof HTMLImageElement && node.src && !node.src.startsWith('data:'))
  try {
    const picture = await toBlob(board, {
      backgroundColor: '#f5f5f5',
      pixelRatio: 0.5,
      skipFonts: true,
      includeQueryParams: true,
      filter: isShown,
    })
    return picture ?? undefined
  } finally {
    restore()
  }
}
