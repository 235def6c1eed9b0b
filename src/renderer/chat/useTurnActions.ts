import { useRouter } from 'vue-router'
import type { HomeExpertLite } from '../handOver/homeExpert'
import { t } from '../i18n'
import { useToolbarStore } from '../models/useToolbarStore'
import { showToast } from '../ui/feedback'
import { repeatTurn } from './sending/repeatTurn'
import { isBusy } from './sending/sendingTasks'
import type { Conversation } from './useConversation'

interface Hosts {
  chosenExpert(): HomeExpertLite | null
  sendSuggestion(text: string): void
  rebuildSandbox(): void
  openFile(path: string): void
  openFiles(tab: 'artifact' | 'changes'): void
}

/** What the turns on screen ask of the page, by the names of the message list's events. */
export function useTurnActions(conversation: Conversation, hosts: Hosts) {
  const { taskId, workspace, taskType, refuseWhenReadOnly, restoreHistory } = conversation
  const models = useToolbarStore()
  const router = useRouter()

  function regenerate(turnId: string): void {
    if (refuseWhenReadOnly()) return
    if (isBusy(taskId)) return showToast(t('chat.page.busy'))
    const { turns } = workspace
    const turn = turns.findLast(({ id }) => id === turnId) ?? turns.at(-1)
    if (!turn) return showToast(t('chat.page.noTurn'), 'error')
    void repeatTurn(taskId, workspace, turn, hosts.chosenExpert())
  }

  function retryAction(): void {
    const last = workspace.turns.at(-1)
    if (last) regenerate(last.id)
    else showToast(t('chat.page.noMessageToResend'))
  }

  return {
    regenerate,
    retryAction,
    clickPath: hosts.openFile,
    clickFile: hosts.openFile,
    viewArtifacts: () => hosts.openFiles('artifact'),
    viewChanges: () => hosts.openFiles('changes'),
    clickSuggest: hosts.sendSuggestion,
    copy: () => showToast(t('chat.page.copied'), 'success'),
    approvalDecision: workspace.handleApproval,
    rebuildSandbox: hosts.rebuildSandbox,
    reconnectAction: restoreHistory,
    switchModelRetry(modelId: string): void {
      if (taskType.value === 'local') models.setLocalSelectedModel(modelId)
      else models.setSelectedModel(modelId)
      retryAction()
    },
    configKey: () => window.__qfSetLoginDialogVisible?.(true),
    backAction: () => router.push({ name: 'home' }),
  }
}
