import { showToast } from '../../ui/feedback'

/** Opens a copy of a cloud task's file with the system's program for its kind. */
export async function openExternally(path: string, taskId: string): Promise<void> {
  const { success, error } = await window.api.sandbox
    .openExternally(path, taskId)
    .catch((failure: Error) => ({ success: false, error: failure.message }))
  if (!success) showToast(error || '打开失败', 'error')
}
