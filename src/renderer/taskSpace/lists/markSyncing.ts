import type { PanelState } from '../types'

const SYNC_STABLE_MS = 2000

/** Tells the user that files are still coming in, until nothing has changed for a while. */
export function markSyncing(state: PanelState, redraw: () => void): void {
  const { artifacts, changes } = state.artifactState
  const signature = `${artifacts.length}:${changes.length}`
  const isFirst = state.lastSyncSignature === null
  if (state.lastSyncSignature === signature) return
  state.lastSyncSignature = signature
  if (isFirst) return
  state.artifactSyncing = true
  clearTimeout(state.syncStableTimer)
  state.syncStableTimer = setTimeout(() => {
    state.artifactSyncing = false
    redraw()
  }, SYNC_STABLE_MS)
}
