import { isOfflineCacheTask } from '../../../tasks/offlineCacheState'
import { buildChatArtifactUrl, buildSandboxFileUrl } from '../addresses'
import { getExtFromPath, isAudioExt, isImageExt, isVideoExt } from '../fileKinds'
import { noteCopy } from '../frame/header'
import { MISSING_TEXT, renderPreviewError } from '../frame/states'
import { renderPreviewImage } from '../image/renderPreviewImage'
import { isStale, panel } from '../panel'
import type { PreviewState } from '../types'
import { renderPreviewAudio, renderPreviewVideo } from './players'

/** These are loaded from an address, as much of them as is needed. */
export const isStreamed = (ext: string): boolean =>
  ext === 'pdf' || isImageExt(ext) || isVideoExt(ext) || isAudioExt(ext)

/** Shows the copy that is kept of a file which is gone, or that there is none. */
export async function showMediaCopy(
  state: PreviewState,
  pane: HTMLElement,
  path: string,
): Promise<void> {
  const copiedAt = await panel().findCopy(path, state.taskId)
  if (isStale(state, path)) return
  if (copiedAt === null) return renderPreviewError(pane, path, MISSING_TEXT)
  noteCopy(state, copiedAt)
  await showMediaFile(state, pane, path, getExtFromPath(path))
}

/** Large files on this machine have no copy, and are there without their agent. */
async function hasOnlyCopy({ taskId, copiedAt }: PreviewState, path: string): Promise<boolean> {
  if (copiedAt || !isOfflineCacheTask(taskId)) return copiedAt !== undefined
  return !panel().isLocalTask(taskId) || (await panel().findCopy(path, taskId)) !== null
}

export async function showMediaFile(
  state: PreviewState,
  pane: HTMLElement,
  path: string,
  ext: string,
): Promise<void> {
  const build = (await hasOnlyCopy(state, path)) ? buildChatArtifactUrl : buildSandboxFileUrl
  if (isStale(state, path)) return
  const address = build(state.taskId, path)
  if (isImageExt(ext)) return renderPreviewImage(pane, path, address)
  if (isVideoExt(ext)) return renderPreviewVideo(pane, path, address)
  if (isAudioExt(ext)) return renderPreviewAudio(pane, path, address)
  const { renderPreviewPdf } = await import('../pdf/renderPreviewPdf')
  return renderPreviewPdf(pane, path, address)
}
