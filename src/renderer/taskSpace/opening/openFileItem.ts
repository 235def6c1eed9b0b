import { showChangeDiff } from '../changes/showChangeDiff'
import { activeTab, panelView } from '../frame/views'
import { previewFile } from '../previews'
import type { PanelState, TabName } from '../types'
import { setPreviewingPath } from './pills'
import { resolveFileItem, syncSelectedState } from './selection'

async function open(state: PanelState, path: string, from: TabName): Promise<void> {
  const change = from === 'changes' && resolveFileItem(state, 'changes', path)
  if (!change) return previewFile(state, path)
  setPreviewingPath(state, change.path)
  state.shownChange = change
  syncSelectedState(state, change.path)
  await showChangeDiff(state, change)
}

/** Opens a file as a click on its row does: its changes from their tab, else the file itself. */
export async function openFileItem(state: PanelState, path: string): Promise<void> {
  if (path) await open(state, path, activeTab(state))
}

/** Reads the file that the panel shows once more: its changes, or the file itself. */
export const showAgain = (state: PanelState, path: string): Promise<void> =>
  open(state, path, state.shownChange ? 'changes' : 'artifact')

/** Opens a file the way it was first opened. */
export function activatePill(state: PanelState, path: string): void {
  const isShown = path === state.previewingPath && panelView(state) === 'preview'
  const pill = state.pills.find((one) => one.path === path)
  if (pill && !isShown) void open(state, path, pill.kind)
}
