/*
 * Loading this module sets the panel up: it hands the previews the functions that they call,
 * starts following the page's language, and puts the panel and its icons on the window. Other code
 * gets the panel by import or as window.TaskSpacePanel, which is the same object.
 */
import { isLocalTask } from '../tasks/localTasks'
import { workspaceOf } from '../conversation/artifacts/taskWorkspace'
import { findCopy, readSandboxFile } from './files/readSandboxFile'
import { navIcon, publishIcons } from './frame/icons'
import { watchLocaleChange } from './frame/refreshTexts'
import { asListed, openFilePreview } from './opening/openFilePreview'
import { setPreviewingPath } from './opening/pills'
import { syncSelectedState } from './opening/selection'
import { connectPreviews } from './previews'
import { findState } from './panels'
import { taskSpacePanel } from './taskSpacePanel'
import type { PanelState } from './types'

export { connectComposer } from './clicks/addToChat'
export { dimsPage } from './frame/closeWhenDimmed'
export { focusShown } from './frame/focusShown'
export { taskSpacePanel }
export type { PanelChange } from './taskSpacePanel'
export type { ArtifactState, ArtifactStoreItem, TabName } from './types'

declare global {
  interface Window {
    TaskSpacePanel?: typeof taskSpacePanel
  }
}

connectPreviews({
  setPreviewingPath: (state: PanelState, path) => setPreviewingPath(state, path),
  syncSelectedState: (state: PanelState, path) => syncSelectedState(state, path),
  // Undefined both when nothing matches and when the panel has no listing yet.
  lookupListedFile: ({ listing }: PanelState, path) => listing?.match(path),
  openNamed: (state: PanelState, path) => void openFilePreview(state, path),
  asListed: (state: PanelState, path) => asListed(state, path),
  findState,
  isLocalTask,
  navIcon,
  readSandboxFile,
  findCopy,
  // Asks the task's workspace rather than a panel's state, as only a path and a task are given. A
  // match gives true; otherwise the answer is that of has, or null when there is no listing to
  // tell from.
  async checkSandboxFileExists(path, taskId) {
    const listing = await workspaceOf(taskId).list()
    return listing?.match(path) !== undefined || (listing?.has(path) ?? null)
  },
})
watchLocaleChange()
window.TaskSpacePanel = taskSpacePanel
publishIcons()
