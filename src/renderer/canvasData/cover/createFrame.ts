import { pixelAddress } from '../../../shared/drawings/paintedAddress'

/** A single one of these, somewhere in a note, would leave the canvas without a cover. */
const NOT_IN_XML = /[^\t\n\r\u0020-\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu

const readStyles = () =>
  [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .map(({ cssText }) => cssText)
    .join('\n')

/** The page around the board's cards, by which they look as they do on screen. */
export function createFrame(board: HTMLElement) {
  const { offsetWidth: width, offsetHeight: height } = board
  const innermost = board.querySelector('.vue-flow__transformationpane') ?? board
  let outer = innermost.cloneNode(false) as HTMLElement
  const place = outer
  for (let element = innermost.parentElement; element; element = element.parentElement) {
    const copy = element.cloneNode(false) as HTMLElement
    copy.append(outer)
    // What lies around the board hands down its colours and letters, and takes no place.
    const isAround = element !== board && element.contains(board)
    if (isAround) copy.style.display = 'contents'
    outer = copy
  }
  const styles = document.createElement('style')
  styles.textContent = `${readStyles()}
.vue-flow { position: absolute; inset: 0; width: ${width}px; height: ${height}px; background: none !important }`
  outer.prepend(styles)

  return {
    width,
    height,
    /** How these cards look on the board. */
    async picture(cards: Element[]): Promise<HTMLImageElement> {
      place.replaceChildren(...cards)
      const page = new XMLSerializer().serializeToString(outer).replace(NOT_IN_XML, '')
      const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><foreignObject width="100%" height="100%">${page}</foreignObject></svg>`
      const image = new Image()
      // A browser lets no page read back what it has drawn of pages.
      image.src = pixelAddress(`data:image/svg+xml,${encodeURIComponent(drawing)}`, width)
      await image.decode()
      // The host shows a line in place of what it can't paint in time.
      if (image.naturalWidth !== width) throw new Error('The board was not painted')
      return image
    },
  }
}
