import { useRouter } from 'vue-router'
import type { TaskType } from '../../shared/taskType'
import { useHomeComposerStore } from '../composer/useHomeComposerStore'
import type { ChatWorkspace } from '../conversation/workspace/useChatWorkspace'
import { t } from '../i18n'
import { openExternalUrl } from '../markdown/openExternalUrl'
import { useToolbarStore } from '../models/useToolbarStore'
import { showToast } from '../ui/feedback'
import { repeatTurn } from './sending/repeatTurn'
import { isBusy } from './sending/sendingTasks'

interface Options {
  workspace: ChatWorkspace
  taskType(): TaskType
  /** Tells the user when the conversation can only be read. */
  isReadOnly(): boolean
  restoreHistory(): void
  rebuildSandbox(): void
  sendSuggestion(text: string): void
}

/** What the turns on screen ask of the page, by the names of the message list's events. */
export function useTurnActions(taskId: string, options: Options) {
  const { workspace, taskType, isReadOnly } = options
  const store = useHomeComposerStore()
  const models = useToolbarStore()
  const router = useRouter()

  function regenerate(turnId: string): void {
    if (isReadOnly()) return
    if (isBusy(taskId)) return showToast(t('chat.page.busy'))
    const { turns } = workspace
    const turn = turns.findLast(({ id }) => id === turnId) ?? turns.at(-1)
    if (!turn) return showToast(t('chat.page.noTurn'), 'error')
    void repeatTurn(taskId, workspace, turn, store.activeExpert)
  }

  function retryAction(): void {
    const last = workspace.turns.at(-1)
    if (last) regenerate(last.id)
    else showToast(t('chat.page.noMessageToResend'))
  }

  async function openFile(path: string): Promise<void> {
    if (/^https?:\/\//i.test(path)) return openExternalUrl(path)
    const opened = await window.api.sandbox.openExternally(path, taskId).catch(() => undefined)
    if (!opened?.success) showToast(t('chat.page.openingFile'), 'error')
  }

  return {
    regenerate,
    retryAction,
    clickPath: openFile,
    clickFile: openFile,
    clickSuggest: options.sendSuggestion,
    approvalDecision: workspace.handleApproval,
    rebuildSandbox: options.rebuildSandbox,
    reconnectAction: options.restoreHistory,
    switchModelRetry(modelId: string): void {
      if (taskType() === 'local') models.setLocalSelectedModel(modelId)
      else models.setSelectedModel(modelId)
      retryAction()
    },
    configKey: () => window.__qfSetLoginDialogVisible?.(true),
    backAction: () => router.push({ name: 'home' }),
  }
}
