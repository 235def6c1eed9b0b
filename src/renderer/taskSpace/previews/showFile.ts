/*
 * Picks the way to show a file from its extension: text and office files go straight to their own
 * functions, and media and unknown types are first checked for existence.
 */
import { SANDBOX_TEXT_EXTS } from '../../../shared/artifactPaths'
import { isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { getExtFromPath } from './fileKinds'
import { renderPreviewBinary } from './frame/binaryCard'
import { MISSING_TEXT, renderPreviewError } from './frame/states'
import { isStreamed, showMediaCopy, showMediaFile } from './media/showMediaFile'
import { isOfficeFile, showOfficeFile } from './office/showOfficeFile'
import { isStale, panel } from './panel'
import { showTextFile } from './text/showTextFile'
import type { PreviewState } from './types'

/** Only a listing that names other files can tell. */
async function isMissing({ taskId }: PreviewState, path: string): Promise<boolean> {
  if (isOfflineCacheTask(taskId)) return false
  const exists = await panel()
    .checkSandboxFileExists(path, taskId)
    .catch(() => null)
  // A failed check gives null and counts as present; a plain false alone means missing.
  return exists === false
}

/** Chooses by the name of a file how it is fetched and drawn; what can't be shown is never read. */
export async function showFile(
  state: PreviewState,
  pane: HTMLElement,
  path: string,
): Promise<void> {
  const ext = getExtFromPath(path)
  const size = panel().lookupListedFile(state, path)?.size
  // A name without an extension is looked up by its whole path in lower case, so Makefile is
  // sought as makefile.
  if (SANDBOX_TEXT_EXTS.has(ext || path.toLowerCase())) return showTextFile(state, pane, path)
  if (isOfficeFile(ext)) return showOfficeFile(state, path, ext)
  const isGone = await isMissing(state, path)
  if (isStale(state, path)) return
  // Media that are gone may still have a copy to show, so this comes before the message for
  // missing files.
  if (isStreamed(ext)) return (isGone ? showMediaCopy : showMediaFile)(state, pane, path, ext)
  if (isGone) return renderPreviewError(pane, path, MISSING_TEXT)
  renderPreviewBinary(pane, path, { ext, size })
}
