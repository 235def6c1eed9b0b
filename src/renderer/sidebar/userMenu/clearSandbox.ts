/*
 * Asks the user, then forgets the conversations, the list and the choices here before the host
 * clears its sandbox. A failure of the host becomes the text of a toast instead of an exception,
 * so the models are still reloaded and the home page still opens.
 */
import { forgetConversation } from '../../conversation/sessions/forgetConversation'
import { releaseAll } from '../../conversation/sessions/workspaces'
import { t } from '../../i18n'
import { useToolbarStore } from '../../models/useToolbarStore'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showConfirmDialog, showToast } from '../../ui/feedback'
import type { ToastType } from '../../ui/feedback'
import { forgetChoices } from './forgetChoices'

async function clearOnHost(): Promise<[text: string, type: ToastType]> {
  try {
    // Without the host's API the answer is undefined, which ends as "not needed" and not as a
    // failure.
    const answer = await window.api?.sandbox.clearSandboxCache()
    // One of the two is enough to count as success.
    const isCleared = answer?.sandboxCleared === true || answer?.sessionsCleared === true
    return isCleared
      ? ['common.menu.clearSandboxSuccess', 'success']
      : ['common.menu.clearSandboxNotNeeded', 'info']
  } catch (error) {
    console.error('[LoginUserMenu] 清理沙箱失败:', error)
    return ['common.menu.clearSandboxFailed', 'error']
  }
}

/** Empties the task list and the account's sandbox, once the user has agreed to lose both. */
export async function handleClearSandbox(goHome: () => void): Promise<void> {
  const isConfirmed = await showConfirmDialog({
    title: t('common.menu.clearSandboxTitle'),
    message: t('common.menu.clearSandboxMessage'),
    confirmText: t('common.menu.clearSandboxConfirm'),
    cancelText: t('common.action.cancel'),
    tone: 'danger',
    icon: 'cleaning_services',
  })
  if (!isConfirmed) return
  releaseAll()
  const tasks = useTaskStore()
  // Has to come before clearAll, since the ids are taken from the list.
  for (const { id } of tasks.getAll()) forgetConversation(id)
  tasks.clearAll()
  forgetChoices()
  // Awaited, so that the models are loaded only after the host has answered or failed.
  const [text, type] = await clearOnHost()
  const models = useToolbarStore()
  void models.loadModels()
  void models.loadLocalModels()
  goHome()
  showToast(t(text), type)
}
