import { wait } from '../../../../shared/wait'
import { buildChatArtifactUrl, buildSandboxFileUrl } from '../addresses'
import { renderPreviewLoading } from '../frame/states'
import { showMediaCopy } from '../media/showMediaFile'
import { isStale, panel } from '../panel'
import type { PreviewState } from '../types'
import { renderPreviewImage } from './renderPreviewImage'
import { isSandboxDataLinkReady } from './sandboxDataLink'

const DATA_LINK_RETRY_MAX = 10
const LOAD_FILES_DEBOUNCE_MS = 600

const showPicture = (state: PreviewState, path: string, address: string) =>
  renderPreviewImage(state.previewEl!, path, address, () => {
    if (!isStale(state, path)) void showMediaCopy(state, state.previewEl!, path)
  })

async function waitSandboxThenRenderImage(state: PreviewState, path: string, address: string) {
  renderPreviewLoading(state.previewEl!, path, '正在连接会话，请稍候…')
  for (let attempt = 0; attempt < DATA_LINK_RETRY_MAX; attempt++) {
    await wait(LOAD_FILES_DEBOUNCE_MS)
    if (isStale(state, path)) return
    const isReady = await isSandboxDataLinkReady(state.taskId)
    if (isStale(state, path)) return
    if (isReady) break
  }
  showPicture(state, path, address)
}

/** Until a cloud task's sandbox can be reached, its picture comes from the chat cache if that has it. */
export async function renderImageWhenReady(state: PreviewState, path: string): Promise<void> {
  const { taskId, previewEl } = state
  if (!previewEl) return
  // Caches keep a picture by its address: one that was written again has another.
  const version = panel().lookupListedFile(state, path)?.mtime
  const address = buildSandboxFileUrl(taskId, path, version)
  const isReady = panel().isLocalTask(taskId) || (await isSandboxDataLinkReady(taskId))
  if (isStale(state, path)) return
  if (isReady) return showPicture(state, path, address)
  const wait = () => void waitSandboxThenRenderImage(state, path, address)
  if (!taskId) return wait()
  renderPreviewImage(previewEl, path, buildChatArtifactUrl(taskId, path), () => {
    if (!isStale(state, path)) wait()
  })
}
