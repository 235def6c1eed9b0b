import { isOfflineCacheTask } from '../../../tasks/offlineCacheState'
import { buildChatArtifactUrl, buildSandboxFileUrl } from '../addresses'
import { isAudioExt, isImageExt, isVideoExt } from '../fileKinds'
import { renderPreviewImage } from '../image/renderPreviewImage'
import type { PreviewState } from '../types'
import { renderPreviewAudio, renderPreviewVideo } from './players'

/** These are loaded from an address, as much of them as is needed. */
export const isStreamed = (ext: string): boolean =>
  ext === 'pdf' || isImageExt(ext) || isVideoExt(ext) || isAudioExt(ext)

export async function showMediaFile(
  { taskId }: PreviewState,
  pane: HTMLElement,
  path: string,
  ext: string,
): Promise<void> {
  const build = isOfflineCacheTask(taskId) ? buildChatArtifactUrl : buildSandboxFileUrl
  const address = build(taskId, path)
  if (isImageExt(ext)) return renderPreviewImage(pane, path, address)
  if (isVideoExt(ext)) return renderPreviewVideo(pane, path, address)
  if (isAudioExt(ext)) return renderPreviewAudio(pane, path, address)
  const { renderPreviewPdf } = await import('../pdf/renderPreviewPdf')
  return renderPreviewPdf(pane, path, address)
}
