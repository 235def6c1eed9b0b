import { DRAWING_CHECK } from '../../shared/constants'

/** The host asks with each drawing that comes from a file or a server, wherever the page shows it. */
export function installDrawingCheck(): void {
  window[DRAWING_CHECK] = async (drawing) =>
    (await import('../markdown/drawings/replaceOverdrawn')).replaceOverdrawn(drawing)
}
