import { ref } from 'vue'
import { t } from '../../i18n'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showToast } from '../../ui/feedback'

/** One title at a time can be edited in its place. */
export function useTaskRename() {
  const tasks = useTaskStore()
  const renamingTaskId = ref<string>()
  const renameInputValue = ref('')

  function startRenameTask(id: string): void {
    const task = tasks.getById(id)
    if (!task) return
    renameInputValue.value = task.title || t('sidebar.untitledTask')
    renamingTaskId.value = id
  }

  function cancelRename(): void {
    renamingTaskId.value = undefined
  }

  /** Also runs when the field goes, so only the first call of a renaming counts. */
  function commitRename(): void {
    const task = renamingTaskId.value && tasks.getById(renamingTaskId.value)
    const title = renameInputValue.value.trim()
    cancelRename()
    if (!task || !title) return
    tasks.update(task.id, { title, updatedAt: task.updatedAt })
    showToast(t('sidebar.renameSuccess'), 'success')
  }

  return { renamingTaskId, renameInputValue, startRenameTask, cancelRename, commitRename }
}
