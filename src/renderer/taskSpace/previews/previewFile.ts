/*
 * Takes a request to preview a file from the raw path to something drawn in the panel. The path is
 * normalized and made the chosen one, then files that are too large and images branch off, and
 * showFile handles the rest. Another file may be chosen during each wait, so staleness is checked
 * before anything more is drawn.
 */
import { reportBusiness } from '../../reporting/bizTracker'
import { isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { getExtFromPath, isImageExt } from './fileKinds'
import { renderPreviewBinary } from './frame/binaryCard'
import { renderPreviewError, renderPreviewLoading } from './frame/states'
import { renderImageWhenReady } from './image/renderImageWhenReady'
import { isTooLargeHere } from './isTooLargeHere'
import { normalizeToRelativePath } from './normalizeToRelativePath'
import { isStale, panel } from './panel'
import { showFile } from './showFile'
import type { PreviewState } from './types'
import './previews.css'

const TOO_LARGE = '该文件过大，暂不支持在应用内预览，可用对应程序打开（文件已保存在本机工作目录）。'

/** Makes the file the one that the panel shows; false when there is none to show. */
function choose(state: PreviewState, path: string): boolean {
  state.copiedAt = undefined
  panel().setPreviewingPath(state, path || null)
  panel().syncSelectedState(state, path || null)
  return path !== ''
}

/** Opens a file in the panel, whoever asks for it. Resolves once it shows, or a message in its place. */
export async function previewFile(state: PreviewState, rawPath: string): Promise<void> {
  const { taskId, previewEl } = state
  const ext = getExtFromPath(rawPath)
  reportBusiness({ name: 'artifact_preview', file_type: ext || 'unknown', task_id: taskId })
  const path = normalizeToRelativePath(state, rawPath)
  // Choosing comes first, so an empty path still clears the selection before the function returns.
  if (!choose(state, path) || !previewEl) return
  const isTooLarge = await isTooLargeHere(state, path)
  if (isStale(state, path)) return
  if (isTooLarge) {
    const size = panel().lookupListedFile(state, path)?.size
    return renderPreviewBinary(previewEl, path, { ext, size, error: TOO_LARGE })
  }
  // Not awaited, so this function resolves while the image may still be on its way. Images of an
  // offline cache task go on to showFile instead.
  if (isImageExt(ext) && !isOfflineCacheTask(taskId)) return void renderImageWhenReady(state, path)
  renderPreviewLoading(previewEl, path, ext === 'pptx' ? '正在读取幻灯片文件…' : undefined)
  try {
    await showFile(state, previewEl, path)
  } catch (error) {
    if (isStale(state, path)) return
    const message = error instanceof Error ? error.message : ''
    // Anything thrown that is no Error, or has an empty message, gets the general text.
    renderPreviewError(previewEl, path, message || '读取文件失败')
  }
}
