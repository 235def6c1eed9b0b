import { SANDBOX_TEXT_EXTS } from '../../../shared/artifactPaths'
import { isOfflineCacheTask } from '../../conversation/artifacts/offlineCacheState'
import { buildChatArtifactUrl } from './addresses'
import { getExtFromPath, isImageExt } from './fileKinds'
import { renderPreviewBinary } from './frame/binaryCard'
import { MISSING_TEXT, renderPreviewError } from './frame/states'
import { renderPreviewImage } from './image/renderPreviewImage'
import { isStale, panel } from './panel'
import { openText } from './source/openText'
import { renderPreviewText } from './text/renderPreviewText'
import type { PreviewState } from './types'

/** A listing that fails can't tell. */
const isMissing = async (state: PreviewState, path: string): Promise<boolean> =>
  (await panel()
    .checkSandboxFileExists(path, state.taskId)
    .catch(() => null)) === false

/** Chooses by the name how a file is fetched and drawn. */
export async function showFile(state: PreviewState, pane: HTMLElement, path: string) {
  const ext = getExtFromPath(path)
  const isOffline = isOfflineCacheTask(state.taskId)
  if (isImageExt(ext) && isOffline)
    return renderPreviewImage(pane, path, buildChatArtifactUrl(state.taskId, path))
  if (SANDBOX_TEXT_EXTS.has(ext || path.toLowerCase()))
    return renderPreviewText(pane, path, openText(state, path))
  const isGone = !isOffline && (await isMissing(state, path))
  if (isStale(state, path)) return
  if (isGone) return renderPreviewError(pane, path, MISSING_TEXT)
  renderPreviewBinary(pane, path, { ext, size: panel().lookupListedFile(state, path)?.size })
}
