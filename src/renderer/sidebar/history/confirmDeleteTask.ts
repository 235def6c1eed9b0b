/*
 * Asks the user before deleting a task, then removes it from the store, releases its workspace and
 * forgets its conversation. Cancelling leaves all three untouched and gives false.
 */
import { forgetConversation } from '../../conversation/sessions/forgetConversation'
import { releaseWorkspace } from '../../conversation/sessions/workspaces'
import { t } from '../../i18n'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showConfirmDialog, showToast } from '../../ui'

/** Resolves to whether the task is gone. */
export async function confirmDeleteTask(taskId: string): Promise<boolean> {
  const tasks = useTaskStore()
  // Read before the removal, while the store can still supply it; an empty title also gets the
  // substitute.
  const title = tasks.getById(taskId)?.title || t('sidebar.untitledTask')
  const isConfirmed = await showConfirmDialog({
    title: t('sidebar.deleteDialog.title'),
    message: t('sidebar.deleteDialog.body', { title }),
    confirmText: t('common.action.delete'),
    cancelText: t('common.action.cancel'),
    tone: 'danger',
    icon: 'delete',
  })
  if (!isConfirmed) return false
  tasks.remove(taskId)
  releaseWorkspace(taskId)
  forgetConversation(taskId)
  showToast(t('sidebar.deletedSuccess'), 'success')
  return true
}
