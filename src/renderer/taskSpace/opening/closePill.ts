import { toggleFullscreen } from '../frame/fullscreen'
import { panelView } from '../frame/views'
import { renderPreviewEmpty } from '../previews'
import type { PanelState } from '../types'
import { activatePill } from './openFileItem'
import { renderPreviewPills, setPreviewingPath } from './pills'
import { syncSelectedState } from './selection'

/** Back to the lists, with nothing to come back to. */
export function endPreview(state: PanelState): void {
  setPreviewingPath(state, null)
  syncSelectedState(state, null)
  renderPreviewEmpty(state.previewEl)
}

/** Puts a file away; the one beside it shows in its place. */
export function closePill(state: PanelState, path: string): void {
  const index = state.pills.findIndex((pill) => pill.path === path)
  if (index < 0) return
  state.pills.splice(index, 1)
  if (state.previewingPath !== path) return renderPreviewPills(state)
  const neighbour = state.pills[index] ?? state.pills[index - 1]
  if (neighbour && panelView(state) === 'preview') return activatePill(state, neighbour.path)
  if (panelView(state) === 'preview') toggleFullscreen(state, false)
  endPreview(state)
}
