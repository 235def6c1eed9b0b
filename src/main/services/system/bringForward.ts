import type { ShellWindow } from '../../../shell'

export function bringForward(window: ShellWindow | undefined): void {
  if (!window || window.isDestroyed()) return
  if (window.isMinimized()) window.restore()
  if (!window.isVisible()) window.show()
  window.focus()
}
