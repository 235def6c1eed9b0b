import { watch } from 'vue'
import { workspaceOf } from '../../conversation/artifacts/taskWorkspace'
import { isArtifactExistenceSuspended, isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { correctPreview } from '../opening/openFilePreview'
import type { PanelState } from '../types'
import { countCreatedLines } from './countCreatedLines'
import {
  closeGonePreviews,
  refreshPreviewIfStale,
  restorePreview,
  retryFromCopy,
} from './followListing'
import { renderPanes } from './renderPanes'

/** Keeps lists and previews in step with the files that the workspace has. */
export function followWorkspace(state: PanelState): void {
  const { taskId, cleanups } = state
  const stop = watch(workspaceOf(taskId).listing, (listing) => {
    const before = state.listing
    state.listing = listing
    renderPanes(state)
    // While the past is coming in, the sandbox can't be read yet.
    if (!listing || isArtifactExistenceSuspended(taskId)) return
    void countCreatedLines(state)
    closeGonePreviews(state, before)
    restorePreview(state)
    if (!before) correctPreview(state)
    void refreshPreviewIfStale(state, before)
  })
  cleanups.push(stop)
}

/** Asks which files the workspace has, now. */
export function listFiles(state: PanelState): void {
  if (!isOfflineCacheTask(state.taskId)) return void workspaceOf(state.taskId).list()
  restorePreview(state)
  retryFromCopy(state)
}
