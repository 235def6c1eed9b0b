import { t } from '../../i18n'
import { symbol } from '../../ui/element'
import { navIcon } from './icons'
import type { PanelState } from '../types'

const CLASS = 'task-space--fullscreen'

export const isFullscreen = ({ root }: PanelState): boolean => root.classList.contains(CLASS)

export function labelFullscreenButton(state: PanelState): void {
  const isFull = isFullscreen(state)
  const button = state.root.querySelector('[data-action="toggle-fullscreen"]')!
  const label = t(isFull ? 'taskSpace.exitFullscreen' : 'taskSpace.enterFullscreen')
  button.setAttribute('title', label)
  button.setAttribute('aria-label', label)
  button.replaceChildren(isFull ? symbol('close_fullscreen') : navIcon('expand', 'open_in_full'))
}

/** The panel stays where it is in the page, since a film or a web page in it would start anew. */
export function toggleFullscreen(state: PanelState, force = !isFullscreen(state)): void {
  if (force === isFullscreen(state)) return
  state.root.classList.toggle(CLASS, force)
  // Nobody can see them, so no key may lead there.
  for (const hidden of [state.root.previousElementSibling, document.querySelector('.sidebar')])
    hidden?.toggleAttribute('inert', force)
  labelFullscreenButton(state)
}
