import { countCopies } from './countCopies'
import { drawingIn, parseDrawing } from './drawingIn'

/** More than any honest drawing has, and no more than a browser draws within a few seconds. */
const MAX_COPIES = 30_000

/** Whether a drawing would hold up the window, since its shapes name each other again and again. */
export const isOverdrawn = (root: ParentNode): boolean => countCopies(root) > MAX_COPIES

/** For a picture that stands in its address. */
export function isOverdrawnData(address: string): boolean {
  const drawing = drawingIn(address)
  return drawing !== undefined && isOverdrawn(drawing)
}

/** For a picture that may be a file. One that can't be read from here is none of a task's. */
export async function isOverdrawnFile(address: string): Promise<boolean> {
  if (/^data:/i.test(address)) return isOverdrawnData(address)
  try {
    const response = await fetch(address)
    return response.ok && isOverdrawn(parseDrawing(await response.text()))
  } catch {
    return false
  }
}
