import { activeTab } from '../frame/views'
import { closePill, endPreview } from '../opening/closePill'
import { openFileItem, reopenFile } from '../opening/openFileItem'
import type { PanelState } from '../types'

/** Opens the file again that was open when the task was left. */
export function restorePreview(state: PanelState): void {
  if (!state.pendingRestorePreview || !state.previewingPath) return
  state.pendingRestorePreview = false
  void openFileItem(state, state.previewingPath)
}

/** Puts away the previews of files that are no longer there. */
export function closeGonePreviews(state: PanelState): void {
  const isGone = (path: string) => state.listing?.exists(path) === false
  for (const { path } of state.pills.filter((pill) => isGone(pill.path))) closePill(state, path)
  if (state.previewingPath && isGone(state.previewingPath)) endPreview(state)
}

/** Shows a file anew that was written since it was opened. */
export function refreshPreviewIfStale(state: PanelState): void {
  const { previewingPath: path, previewingMtime: shown } = state
  if (!path || activeTab(state) !== 'artifact') return
  const mtime = state.listing?.match(path)?.mtime
  if (mtime === undefined) return
  state.previewingMtime = mtime
  if (shown === undefined || shown === mtime) return
  state.imageReloadToken = mtime
  reopenFile(state, path)
}
