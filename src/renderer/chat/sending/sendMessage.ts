import { shallowReactive, watch } from 'vue'
import { reportBusiness } from '../../reporting/bizTracker'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import { turnSlots } from '../../conversation/sessions/turnSlots'
import { useChatSessions } from '../../conversation/sessions/useChatSessions'
import { workspaces } from '../../conversation/sessions/workspaces'
import { recordOutcome } from '../../conversation/workspace/taskOutcome'
import { t } from '../../i18n'
import type { TaskType } from '../../../shared/taskType'
import { resolveNewTaskType, resolveTaskType } from '../../tasks/taskTypes'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showToast } from '../../ui/feedback'
import { layOutOwnPlan } from '../organize/run/layOutPlan'
import { prepareAttachments } from '../../sending/attachments/prepareAttachments'
import { bindLocalExpert } from '../../sending/bindLocalExpert'
import { composeTurn } from './composeTurn'
import { keepMessage, letGo, named } from '../../sending/unsent/keptMessages'
import { labelTurn } from './labelTurn'
import type { TaskMessage } from './taskMessage'
import { recordMessage } from './recordMessage'
import { isBusy, whileSending } from './sendingTasks'
import { unsentOf } from './unsentOfTask'

interface Preparation {
  message: TaskMessage
  giveUp(): void
}

/** Messages whose attachments are on their way, by task. */
const preparing = shallowReactive(new Map<string, Preparation>())

export const messageInPreparation = (taskId: string): TaskMessage | undefined =>
  preparing.get(taskId)?.message

/** The message goes back to its sender, who may have waited for a dead connection. */
export const giveUpPreparation = (taskId: string): void => preparing.get(taskId)?.giveUp()

function reportExpert(session_id: string, { id, name, agent_code }: HomeExpertLite): void {
  const expert = { expert_id: String(id), expert_name: name, agent_code }
  reportBusiness({ name: 'expert_summon', ...expert, scene: 'chat', session_id })
}

/** Nothing is uploaded before the message would outlive this page. Undefined when it was given up. */
async function prepare(
  taskId: string,
  taskType: TaskType,
  message: TaskMessage,
  isOver: () => boolean,
) {
  let giveUp = () => {}
  const givenUp = new Promise<undefined>((resolve) => (giveUp = () => resolve(undefined)))
  preparing.set(taskId, { message, giveUp })
  const stopWatching = watch(isOver, giveUp, { flush: 'sync' })
  try {
    const turns = workspaces.get(taskId)?.turns
    const kept = await keepMessage(taskId, named(message), turns)
    const prepared = Promise.all([
      prepareAttachments(message.attachments, taskType, taskId),
      bindLocalExpert(message.expert, taskType),
    ]).then(([attachments, expertSlug]) => ({ kept, attachments, expertSlug }))
    return await Promise.race([prepared, givenUp])
  } finally {
    stopWatching()
    preparing.delete(taskId)
  }
}

async function deliver(taskId: string, message: TaskMessage): Promise<boolean> {
  const workspace = useChatSessions().workspaceFor(taskId)
  const task = useTaskStore().getById(taskId)
  const taskType = task ? resolveTaskType(task) : resolveNewTaskType(message.taskType)
  /** The task was deleted, or belongs to an account that has left. */
  const isOver = () => workspaces.get(taskId) !== workspace
  const prepared = await prepare(taskId, taskType, message, isOver)
  if (isOver()) {
    letGo(named(message).id)
    return true
  }
  if (!prepared) return false
  const { kept, attachments, expertSlug } = prepared
  // A question of the agent was answered meanwhile.
  if (workspace.isPrompting.value) return false
  recordMessage(taskId, message, taskType)
  if (message.expert) reportExpert(taskId, message.expert)
  const place = { taskId, taskType, expertSlug }
  const [prompt, options] = composeTurn(message, attachments, place)
  const isReceived = await unsentOf(taskId, workspace).deliver(kept, (noteReceived) => {
    const onReceived = () => {
      noteReceived()
      labelTurn(taskId, workspace.turns.length - 1, message)
    }
    return workspace.send(prompt, { ...options, onReceived })
  })
  if (isReceived) await layOutOwnPlan(taskId, workspace)
  return true
}

/**
 * Turns a message into a turn of its task, and resolves when the turn is over. False when nothing was
 * sent: then the message is still its sender's.
 */
export async function sendMessage(taskId: string, message: TaskMessage): Promise<boolean> {
  if (isBusy(taskId)) return false
  if (!turnSlots.tryAcquire(taskId)) {
    showToast(t('chat.slots.limitReached'), 'warning')
    return false
  }
  try {
    // The next message takes a slot of its own as soon as the task is free.
    const send = () => deliver(taskId, message).finally(() => turnSlots.release(taskId))
    return await whileSending(taskId, send)
  } catch (error) {
    showToast((error as Error).message, 'error')
    // Or the list would show that a new task is being answered.
    if (workspaces.get(taskId)?.turns.length === 0) recordOutcome(taskId, 'error')
    return false
  }
}
