import { messageOf } from '../../../../shared/messageOf'
import { showToast } from '../../../ui'

/** Shows a task's file in the system's file manager. */
export async function revealInFolder(taskId: string, path: string): Promise<void> {
  try {
    const { success, error } = await window.api.showItemInFolder(taskId, path)
    if (!success) showToast(error || '打开所在文件夹失败', 'error')
  } catch (error) {
    const message = messageOf(error)
    showToast(`打开所在文件夹失败: ${message}`, 'error')
  }
}
