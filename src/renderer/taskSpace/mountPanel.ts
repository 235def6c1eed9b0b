import { bindEvents } from './clicks/bindEvents'
import { buildPanel } from './frame/buildPanel'
import { answerToEscape } from './frame/answerToEscape'
import { closeWhenDimmed } from './frame/closeWhenDimmed'
import { toggleFullscreen } from './frame/fullscreen'
import { applyPanelWidth, getContainerWidth, readWidth } from './frame/panelWidth'
import { activateTab } from './frame/views'
import { instanceMap } from './panels'
import { readPreviewPath } from './storedState'
import type { PanelState } from './types'

/** Puts the panel of a task into a page, with its lists in front. */
export function mountPanel(
  pageEl: HTMLElement,
  taskId: string,
  pageModifier: string,
  close: () => void,
): PanelState {
  const previewingPath = readPreviewPath(taskId)
  const state: PanelState = {
    ...buildPanel(),
    taskId,
    pageEl,
    pageModifier,
    artifactState: { artifacts: [], changes: [] },
    listing: null,
    lineCounts: new Map(),
    artifactSyncing: false,
    lastSyncSignature: null,
    lists: { artifact: [], changes: [] },
    pills: [],
    openedAt: 0,
    previewingPath,
    pendingRestorePreview: previewingPath !== null,
    workspaceDir: null,
    width: readWidth(getContainerWidth(pageEl)),
    cleanups: [],
  }
  pageEl.append(state.root)
  pageEl.classList.add(pageModifier)
  instanceMap.set(pageEl, state)
  activateTab(state, 'artifact')
  applyPanelWidth(state)
  bindEvents(state, close)
  closeWhenDimmed(state, close)
  answerToEscape(state, close)
  return state
}

/** Takes a panel out of its page. What it still waits for finds it gone, and draws nothing. */
export function detachPanel(state: PanelState): void {
  toggleFullscreen(state, false)
  clearTimeout(state.syncStableTimer)
  for (const cleanUp of state.cleanups) cleanUp()
  state.root.remove()
  // Its reader ends with it.
  state.previewEl.replaceChildren()
  state.pageEl.classList.remove(state.pageModifier)
  instanceMap.delete(state.pageEl)
}
