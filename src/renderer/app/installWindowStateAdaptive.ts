import type { WindowExpandedState } from '../../shared/windowState'

/** Lets styles give the chat more room while the window fills the screen. */
export function installWindowStateAdaptive(): void {
  const apply = (state?: WindowExpandedState | null) =>
    document.documentElement.classList.toggle(
      'is-window-expanded',
      Boolean(state?.isMaximized || state?.isFullScreen),
    )
  window.api?.events.on('window:state', apply)
  window.api?.getWindowState().then(apply, () => {})
}
