/*
 * Saves a workspace file through the desktop bridge and tells the user how it went, and supplies
 * the usage event that adding to the chat reports too. A loading toast stands until the bridge
 * answers, then gives way to a message of success or failure.
 */
import { fileNameOf } from '../../../shared/artifactPaths'
import { reportBusiness } from '../../reporting/bizTracker'
import { showToast, showToastLoading } from '../../ui/feedback'
import { getExtFromPath } from '../previews/fileKinds'

export type FileEvent = 'artifact_download' | 'artifact_add_to_chat'

export const reportFileEvent = (name: FileEvent, path: string, taskId: string): void =>
  reportBusiness({ name, file_type: getExtFromPath(path) || 'unknown', task_id: taskId })

/** Saves a file of the workspace where the user says. */
export async function downloadSandboxFile(path: string, taskId: string): Promise<void> {
  const name = fileNameOf(path) || path
  // Reported before the outcome is known, so canceled and failed downloads count too.
  reportFileEvent('artifact_download', path, taskId)
  const closeToast = showToastLoading(`正在下载 ${name}…`)
  // A rejection becomes an ordinary failed result, so the loading toast is closed in that case as
  // well.
  const { success, canceled, error } = await window.api.sandbox
    .saveFile(path, taskId)
    .catch((failure: Error) => ({ success: false, canceled: false, error: failure.message }))
  closeToast()
  if (canceled) return
  if (success) showToast(`${name} 下载成功`, 'success')
  else showToast(error || '下载失败', 'error')
}
