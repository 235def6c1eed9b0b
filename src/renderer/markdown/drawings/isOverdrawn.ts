import { countCopies } from './countCopies'
import { drawingIn } from './drawingIn'

/** More than any honest drawing has, and no more than a browser draws within a few seconds. */
const MAX_COPIES = 30_000

/** Whether a drawing would hold up the window, since its shapes name each other again and again. */
export const isOverdrawn = (root: ParentNode): boolean => countCopies(root) > MAX_COPIES

/**
 * For a picture that stands in its address, which the browser reads by itself. One that is loaded from
 * anywhere else is checked by the host on its way.
 */
export function isOverdrawnData(address: string): boolean {
  const drawing = drawingIn(address)
  return drawing !== undefined && isOverdrawn(drawing)
}
