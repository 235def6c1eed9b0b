import type { PanelState } from '../types'
import { dimsPage } from './closeWhenDimmed'
import { isFullscreen, toggleFullscreen } from './fullscreen'

/** Each press leads one step back to the conversation, which a panel beside it leaves free. */
export function answerToEscape(state: PanelState, close: () => void): void {
  const before = document.activeElement as HTMLElement | null

  function stepBack(): void {
    if (isFullscreen(state)) return toggleFullscreen(state, false)
    close()
    if (document.activeElement === document.body) before?.focus({ preventScroll: true })
  }

  const onKey = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented) return
    // What lies above the page makes it inert, and closes first.
    const isOnTop = !state.root.closest('[inert]') && (isFullscreen(state) || dimsPage())
    if (!isOnTop) return
    event.preventDefault()
    stepBack()
  }
  window.addEventListener('keydown', onKey)
  state.cleanups.push(() => window.removeEventListener('keydown', onKey))
}
