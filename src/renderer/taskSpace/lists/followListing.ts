import { panelView } from '../frame/views'
import type { WorkspaceListing } from '../../conversation/artifacts/workspaceListing'
import { closePill, endPreview } from '../opening/closePill'
import { openFileItem, showAgain } from '../opening/openFileItem'
import { resolveFileItem } from '../opening/selection'
import { getExtFromPath, isImageExt } from '../previews/fileKinds'
import type { PanelState } from '../types'
import { hasChangedPart } from './hasChangedPart'

/** Opens the file again that was open when the task was left. */
export function restorePreview(state: PanelState): void {
  if (!state.pendingRestorePreview || !state.previewingPath) return
  void openFileItem(state, state.previewingPath)
}

/**
 * Puts away the previews of files that are no longer there. One that no listing ever named keeps the
 * message that says so.
 */
export function closeGonePreviews(state: PanelState, before: WorkspaceListing | null): void {
  const { listing } = state
  const gone = state.pills.filter(({ path }) => before?.has(path) && listing?.has(path) === false)
  for (const { path } of gone) closePill(state, path)
  const { previewingPath: path, pendingRestorePreview } = state
  const isGone = path && !listing?.match(path) && listing?.has(path) === false
  if (isGone && pendingRestorePreview) endPreview(state)
}

/** Tries a file again that the sandbox could not give, now that copies stand in for it. */
export function retryFromCopy(state: PanelState): void {
  const { previewingPath: path, previewEl } = state
  const hasFailed = previewEl.querySelector(
    ':is(.task-space__preview-empty, .task-space__empty).is-error',
  )
  if (path && hasFailed && panelView(state) === 'preview') void showAgain(state, path)
}

/** Pictures come from a cache that may be as old as this while nothing tells when they were written. */
const PICTURES_CACHED_MS = 10 * 60_000

/** Whether a file, or the record of its changes, is no longer what the panel shows. */
function isOutdated(state: PanelState, path: string): boolean {
  const { listing, previewingMtime: known, openedAt, shownChange } = state
  const change = shownChange && resolveFileItem(state, 'changes', path)
  // A file that was made and then written once more has one edit both times.
  if (change && change.lastOp !== shownChange.lastOp) return true
  if (change?.edits?.length !== shownChange?.edits?.length) return true
  const mtime = listing?.match(path)?.mtime
  if (mtime === undefined) return false
  state.previewingMtime = mtime
  if (known !== undefined) return mtime !== known
  return mtime > openedAt - (isImageExt(getExtFromPath(path)) ? PICTURES_CACHED_MS : 0)
}

/** Shows a file anew that was written since it was opened, at the place to which its reader had come. */
async function refreshFile(state: PanelState, path: string): Promise<void> {
  const scroller = () => state.previewEl.querySelector('[tabindex="0"]')
  const top = scroller()?.scrollTop
  await showAgain(state, path)
  if (top && state.previewingPath === path) scroller()?.scrollTo({ top, behavior: 'instant' })
}

/** Keeps up with the shown file, and with what a shown page loads. */
export async function refreshPreviewIfStale(
  state: PanelState,
  before: WorkspaceListing | null,
): Promise<void> {
  const { previewingPath: path, previewEl } = state
  // From the lists, a file is read whenever it is opened.
  if (!path || panelView(state) === 'list') return
  if (isOutdated(state, path)) return refreshFile(state, path)
  if (state.shownChange || !(await hasChangedPart(state, path, before))) return
  if (state.previewingPath !== path || !state.root.isConnected) return
  const frame = previewEl.querySelector('iframe')
  if (!frame) return refreshFile(state, path)
  frame.setAttribute('src', frame.src)
}
