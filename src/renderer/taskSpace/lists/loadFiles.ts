import { isArtifactExistenceSuspended, isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { isLocalTask } from '../../tasks/localTasks'
import { isSandboxDataLinkReady } from '../../conversation/artifacts/sandboxDataLink'
import { listSandboxFiles } from '../files/listSandboxFiles'
import { createWorkspaceListing } from '../files/workspaceListing'
import {
  closeGonePreviews,
  refreshPreviewIfStale,
  restorePreview,
  retryFromCopy,
} from './followListing'
import { countCreatedLines } from './countCreatedLines'
import { correctPreview } from '../opening/openFilePreview'
import { renderPanes } from './renderPanes'
import type { PanelState } from '../types'

const LOAD_FILES_DEBOUNCE_MS = 600
const DATA_LINK_RETRY_MAX = 10

/** An empty listing also comes from a sandbox that can't be reached yet. */
const isTrusted = async (taskId: string, fileCount: number) =>
  fileCount > 0 || isLocalTask(taskId) || isSandboxDataLinkReady(taskId)

async function scan(state: PanelState): Promise<void> {
  const { artifactState } = state
  const number = ++state.scansBegun
  const files = await listSandboxFiles(state.taskId)
  const canTell = await isTrusted(state.taskId, files.length)
  // One that was asked for later has told more.
  if (!state.root.isConnected || number < state.lastScan) return
  // It may have passed the place of a file that was written meanwhile; the next one is on its way.
  if (state.artifactState !== artifactState && state.loadFilesTimer) return
  if (!canTell) {
    renderPanes(state)
    if (state.dataLinkRetryCount++ < DATA_LINK_RETRY_MAX) scheduleLoadFiles(state)
    return
  }
  state.dataLinkRetryCount = 0
  state.lastScan = number
  const before = state.listing
  state.listing = createWorkspaceListing(files, isLocalTask(state.taskId))
  renderPanes(state)
  void countCreatedLines(state)
  closeGonePreviews(state, before)
  restorePreview(state)
  if (!before) correctPreview(state)
  void refreshPreviewIfStale(state, before)
}

/** Asks which files the workspace has, and puts lists and previews right by the answer. */
export async function loadFiles(state: PanelState): Promise<void> {
  if (isArtifactExistenceSuspended(state.taskId)) {
    state.listing = null
    renderPanes(state)
    // While the past is coming in, the sandbox can't be read yet, and the next listing follows soon.
    if (!isOfflineCacheTask(state.taskId)) return
    restorePreview(state)
    return retryFromCopy(state)
  }
  try {
    await scan(state)
  } catch (error) {
    if (!state.root.isConnected) return
    console.warn('[taskSpacePanel] loadFiles 失败', error)
    renderPanes(state)
  }
}

/** After the last of several changes that follow each other. */
export function scheduleLoadFiles(state: PanelState): void {
  clearTimeout(state.loadFilesTimer)
  state.loadFilesTimer = setTimeout(() => {
    state.loadFilesTimer = undefined
    void loadFiles(state)
  }, LOAD_FILES_DEBOUNCE_MS)
}
