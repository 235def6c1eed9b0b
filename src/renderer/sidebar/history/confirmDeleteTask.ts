import { ElMessage, ElMessageBox } from 'element-plus'
import { t } from '../../i18n'
import { releaseWorkspace } from '../../tasks/releaseWorkspace'
import { useTaskStore } from '../../tasks/useTaskStore'

/** Resolves to whether the user wanted it. */
function confirmDeletion(title: string): Promise<boolean> {
  const answer = ElMessageBox.confirm(
    t('sidebar.deleteDialog.body', { title }),
    t('sidebar.deleteDialog.title'),
    {
      confirmButtonText: t('common.action.delete'),
      cancelButtonText: t('common.action.cancel'),
      confirmButtonType: 'danger',
    },
  )
  return answer.then(
    () => true,
    () => false,
  )
}

/** Resolves to whether the task is gone. */
export async function confirmDeleteTask(taskId: string): Promise<boolean> {
  const tasks = useTaskStore()
  const title = tasks.getById(taskId)?.title || t('sidebar.untitledTask')
  if (!(await confirmDeletion(title))) return false
  tasks.remove(taskId)
  releaseWorkspace(taskId)
  window.dispatchEvent(new CustomEvent('chat:task-removed', { detail: { taskId } }))
  ElMessage.success(t('sidebar.deletedSuccess'))
  return true
}
