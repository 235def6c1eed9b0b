import { activeTab } from '../frame/views'
import { previewFile } from '../previews'
import type { PanelState } from '../types'
import { openFileItem } from './openFileItem'
import { sanitizePreviewPath } from './paths'
import { resolveFileItem } from './selection'

const FOCUS_MS = 1400

/** Shows the user which row it is that opened. */
function flash(row: HTMLElement): void {
  row.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  row.classList.add('is-focused')
  setTimeout(() => row.classList.remove('is-focused'), FOCUS_MS)
}

/** Opens a file that the conversation names. True when a list has it. */
export function openFilePreview(state: PanelState, rawPath: string): boolean {
  const path = sanitizePreviewPath(rawPath)
  if (!path) return false
  const isChanges = activeTab(state) === 'changes'
  const row = resolveFileItem(isChanges ? state.changesListEl : state.artifactListEl, path)
  if (row) {
    flash(row)
    void openFileItem(state, row.dataset.path || path)
  } else if (!isChanges) void previewFile(state, path)
  return row !== null
}
