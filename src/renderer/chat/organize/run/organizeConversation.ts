import { until } from '@vueuse/core'
import type { TaskType } from '../../../../shared/taskType'
import { clearPersistedChatError } from '../../../conversation/diagnostics/chatErrorSnapshot'
import { isOrganizeTurn, organizeBubbleText } from '../../../conversation/prompts/organizePrompt'
import { workspaces } from '../../../conversation/sessions/workspaces'
import type { ChatWorkspace } from '../../../conversation/workspace/useChatWorkspace'
import type { HomeExpertLite } from '../../../handOver/homeExpert'
import { t } from '../../../i18n'
import { reportBusiness } from '../../../reporting/bizTracker'
import { useTaskStore } from '../../../tasks/useTaskStore'
import { showToast } from '../../../ui/feedback'
import { buildExpertSessionContext, buildRoleParts } from '../../prompt/expertParts'
import { composeFinalPrompt } from '../../prompt/finalPrompt'
import { labelTurn } from '../../sending/labelTurn'
import { isBusy, isSending, whileSending } from '../../sending/sendingTasks'
import { getMappedCanvasId, restoreOrganized } from '../canvasMapping'
import { endRun, openRun, rememberRun } from '../openRuns'
import type { OrganizeRun } from '../openRuns'
import { ensureMappedCanvasAlive } from '../layout/addToCanvas'
import { layOutMissedPlans } from './layOutMissedPlans'
import { layOutPlan, tellOrganizeFailure } from './layOutPlan'
import { whileOrganizing } from './organizingTasks'
import { prepareOrganize } from './prepareOrganize'

const markRunning = (taskId: string) =>
  useTaskStore().update(taskId, { status: 'in-progress', awaitingUser: false })

function markDone(taskId: string): void {
  const tasks = useTaskStore()
  const { status, awaitingUser } = tasks.getById(taskId) ?? {}
  if (status === 'in-progress' && !awaitingUser) tasks.update(taskId, { status: 'completed' })
}

const tellNothingNew = (incremental: boolean) =>
  showToast(t(incremental ? 'chat.page.organizeNoNew' : 'chat.page.organizeEmpty'))

/** True once the agent has answered. A turn of which it never heard goes again, and nobody counts it. */
async function askForPlan(
  taskId: string,
  workspace: ChatWorkspace,
  prompt: string,
  expert: HomeExpertLite | null,
): Promise<boolean> {
  const { rolePrefix } = buildRoleParts(expert, 'cloud')
  const place = workspace.turns.length
  let isReceived = false
  const answered = workspace.send(composeFinalPrompt({ rolePrefix, prompt }), {
    userInput: organizeBubbleText(),
    expertName: expert?.name,
    ...buildExpertSessionContext(expert, 'cloud'),
    onReceived() {
      isReceived = true
      labelTurn(taskId, place, { expert, skill: null })
    },
  })
  const turn = workspace.turns.at(-1)!
  try {
    await answered
  } finally {
    if (!isReceived) {
      workspace.withdrawTurn(turn)
      clearPersistedChatError(taskId)
      markRunning(taskId)
    }
  }
  return isReceived
}

/** From the end of the agent's turn to the canvas. */
async function finishRun(
  taskId: string,
  workspace: ChatWorkspace,
  run: OrganizeRun,
): Promise<void> {
  await workspace.waitForArtifactsReady()
  const reply = workspace.turns.at(-1)
  // The user has stopped it, or the task is gone.
  if (reply?.status === 'cancelled' || workspaces.get(taskId) !== workspace) return
  if (!reply) return showToast(t('chat.page.organizeFailedNoReply'), 'error')
  // The turn is over, and the canvas isn't there yet.
  if (useTaskStore().getById(taskId)?.status === 'completed') markRunning(taskId)
  if ((await layOutPlan(taskId, workspace, run)) === 'empty') tellNothingNew(run.incremental)
}

/** Whatever the user says meanwhile waits until the canvas is there. */
const exclusively = (taskId: string, work: () => Promise<void>): Promise<void> =>
  whileSending(taskId, () =>
    whileOrganizing(taskId, async () => {
      try {
        await work()
      } catch (error) {
        tellOrganizeFailure((error as Error).message)
      } finally {
        // An account that has left finds it when it comes back.
        if (workspaces.has(taskId)) await endRun(taskId)
        markDone(taskId)
      }
    }),
  )

/** Turns a conversation into a canvas, or adds to its canvas what was said since. */
export async function organizeConversation(
  taskId: string,
  workspace: ChatWorkspace,
  taskType: TaskType,
  expert: HomeExpertLite | null,
): Promise<void> {
  if (isBusy(taskId)) return showToast(t('chat.page.busy'))
  await exclusively(taskId, async () => {
    await ensureMappedCanvasAlive(taskId)
    if (workspaces.get(taskId) !== workspace) return
    // A question of the agent was answered meanwhile.
    if (workspace.isPrompting.value) return showToast(t('chat.page.busy'))
    const hasAdded = await layOutMissedPlans(taskId, workspace)
    if (workspaces.get(taskId) !== workspace) return
    const prepared = prepareOrganize(taskId, workspace.turns, taskType)
    if (!prepared) {
      if (!hasAdded) tellNothingNew(getMappedCanvasId(taskId) !== null)
      return
    }
    const { prompt, ...run } = prepared
    const has_expert = String(Boolean(expert))
    reportBusiness({ name: 'chat_organize_canvas', session_id: taskId, has_expert })
    await rememberRun(taskId, run)
    markRunning(taskId)
    if (await askForPlan(taskId, workspace, prompt, expert)) await finishRun(taskId, workspace, run)
  })
}

/** Goes on where an earlier page was, once the conversation is back. */
export async function resumeOrganizing(taskId: string, workspace: ChatWorkspace): Promise<void> {
  const run = await openRun(taskId)
  if (run?.done) return restoreOrganized(taskId, run.done, workspace.turns.length)
  if (!run || run.hasEnded || isSending(taskId) || !workspace.isInitialized.value) return
  await exclusively(taskId, async () => {
    await until(workspace.isPrompting).toBe(false)
    const reply = workspace.turns.at(-1)
    // Otherwise the agent never heard of it, or the turn says what went wrong.
    if (reply?.status === 'completed' && (isOrganizeTurn(reply) || !run.outputPath))
      await finishRun(taskId, workspace, run)
  })
}
