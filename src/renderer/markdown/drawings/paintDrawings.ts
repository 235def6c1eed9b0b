import { createFrame, isPlain } from './paintedFrame'
import { paintStyles } from './styleAddresses'

/** What stands inside another drawing is painted with it. */
const isPart = ({ parentElement }: Element) =>
  parentElement instanceof SVGElement && parentElement.localName !== 'foreignObject'

/**
 * Puts pictures in the place of all drawings that could hold up the window.
 * @param isWidget the rules beside a drawing are its own, and plain shapes may move
 */
export function paintDrawings(tree: HTMLElement, isWidget = false): void {
  const sheets = isWidget ? [...tree.querySelectorAll('style')] : []
  for (const drawing of tree.querySelectorAll('svg')) {
    if (isPart(drawing) || !tree.contains(drawing)) continue
    const styles = sheets.filter((sheet) => !drawing.contains(sheet))
    const text = styles.map(({ textContent }) => textContent).join('\n')
    if (!isPlain(drawing, text, isWidget)) drawing.replaceWith(createFrame(drawing, text))
  }
  paintStyles(tree)
}
