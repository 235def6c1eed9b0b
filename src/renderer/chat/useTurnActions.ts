/*
 * Maps what the user does on a turn to the part that carries it out. Retrying and switching the
 * model both lead to regenerate, which decides between sending an unsent message anew, organizing
 * again and repeating a turn. Files, suggestions, the sandbox and organizing are left to the hosts
 * passed in by the page.
 */
import { useRouter } from 'vue-router'
import type { HomeExpertLite } from '../handOver/homeExpert'
import { pathOfFile } from '../composer/attachments/pastFiles'
import { isOrganizeTurn } from '../conversation/prompts/organizePrompt'
import { t } from '../i18n'
import { useToolbarStore } from '../models/useToolbarStore'
import { showToast } from '../ui/feedback'
import { repeatTurn } from './sending/repeatTurn'
import { resend } from './sending/resend'
import { isBusy } from './sending/sendingTasks'
import { unsentOf } from './sending/unsentOfTask'
import type { Conversation } from './useConversation'

/**
 * What the page has to supply, because it lies outside the conversation itself.
 */
interface Hosts {
  chosenExpert(): HomeExpertLite | null
  sendSuggestion(text: string): void
  rebuildSandbox(): void
  organize(): void
  openFile(path: string): void
  openFiles(tab: 'artifact' | 'changes'): void
}

/** What the turns on screen ask of the page, by the names of the message list's events. */
export function useTurnActions(conversation: Conversation, hosts: Hosts) {
  const { taskId, workspace, turns, taskType, refuseWhenReadOnly, restoreHistory } = conversation
  const models = useToolbarStore()
  const router = useRouter()

  // Refusals come first, so nothing is started for a read-only or busy task. Unsent messages are
  // looked up before real turns: the workspace may not list them, and the fallback below would
  // then repeat the wrong turn.
  function regenerate(turnId: string): void {
    if (refuseWhenReadOnly()) return
    if (isBusy(taskId)) return showToast(t('chat.page.busy'))
    const unsent = unsentOf(taskId, workspace).left.find(({ turn }) => turn.id === turnId)
    if (unsent) return void resend(taskId, workspace, unsent)
    // Searched from the end, so the newest turn wins if an id occurs twice. An unknown id falls
    // back to the last turn.
    const turn = workspace.turns.findLast(({ id }) => id === turnId) ?? workspace.turns.at(-1)
    if (!turn) return showToast(t('chat.page.noTurn'), 'error')
    // Its instructions were for that moment alone.
    if (isOrganizeTurn(turn)) return hosts.organize()
    // The expert chosen now is asked, which need not be the one who answered the first time.
    void repeatTurn(taskId, workspace, turn, hosts.chosenExpert())
  }

  /** Without a block the last message is meant. */
  function retryAction(blockId?: string): void {
    // Searches the shown turns, unsent ones included, so a failed message can be retried as well.
    // With no block id, or one found nowhere, the last shown turn is taken.
    const failed = turns.value.find(({ blocks }) => blocks.some(({ id }) => id === blockId))
    const turn = failed ?? turns.value.at(-1)
    if (turn) regenerate(turn.id)
    else showToast(t('chat.page.noMessageToResend'))
  }

  return {
    regenerate,
    retryAction,
    clickPath: hosts.openFile,
    // The error handler is the second argument of then, so it covers a path that can't be resolved
    // but not an error thrown by openFile.
    clickFile: (address: string) =>
      pathOfFile(address, taskId).then(hosts.openFile, ({ message }: Error) =>
        showToast(message, 'error'),
      ),
    viewArtifacts: () => hosts.openFiles('artifact'),
    viewChanges: () => hosts.openFiles('changes'),
    clickSuggest: hosts.sendSuggestion,
    copy: () => showToast(t('chat.page.copied'), 'success'),
    approvalDecision: workspace.handleApproval,
    rebuildSandbox: hosts.rebuildSandbox,
    reconnectAction: restoreHistory,
    // The choice is stored before the retry starts, and goes to the local or the general selection
    // depending on where the task runs. The retry then concerns the last shown turn.
    switchModelRetry(modelId: string): void {
      if (taskType.value === 'local') models.setLocalSelectedModel(modelId)
      else models.setSelectedModel(modelId)
      retryAction()
    },
    configKey: () => window.__qfSetLoginDialogVisible?.(true),
    backAction: () => router.push({ name: 'home' }),
  }
}
