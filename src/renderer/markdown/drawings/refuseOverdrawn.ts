import { t } from '../../i18n'
import { element } from '../../ui/element'
import { isOverdrawn } from './isOverdrawn'

/** Puts a line in the place of drawings that would hold up the window. */
export function refuseOverdrawn(tree: HTMLElement): void {
  if (!tree.querySelector('svg') || !isOverdrawn(tree)) return
  for (const drawing of tree.querySelectorAll('svg'))
    if (!drawing.parentElement?.closest('svg'))
      drawing.replaceWith(element('p', '', {}, t('chat.message.drawingTooComplex')))
}
