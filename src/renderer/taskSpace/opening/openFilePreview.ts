import { activeTab } from '../frame/views'
import { previewFile } from '../previews'
import type { PanelState } from '../types'
import { openFileItem } from './openFileItem'
import { sanitizePreviewPath } from './paths'
import { findRow, resolveFileItem } from './selection'

const FOCUS_MS = 1400

/** Shows the user which row it is that opened. */
function flash(row?: HTMLElement): void {
  if (!row) return
  row.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  row.classList.add('is-focused')
  setTimeout(() => row.classList.remove('is-focused'), FOCUS_MS)
}

/** Opens a file that the conversation names. True when a list has it. */
export function openFilePreview(state: PanelState, rawPath: string): boolean {
  const path = state.listing?.has(rawPath) ? rawPath : sanitizePreviewPath(rawPath)
  if (!path) return false
  const tab = activeTab(state)
  const item = resolveFileItem(state, tab, path)
  if (!item) {
    void previewFile(state, path)
    return false
  }
  flash(findRow(state, tab, item.path))
  void openFileItem(state, item.path)
  return true
}
