import { shallowReactive } from 'vue'
import { reportBusiness } from '../../reporting/bizTracker'
import type { HomeExpertLite } from '../../handOver/homeExpert'
import { turnSlots } from '../../conversation/sessions/turnSlots'
import { useChatSessions } from '../../conversation/sessions/useChatSessions'
import { workspaces } from '../../conversation/sessions/workspaces'
import { recordOutcome } from '../../conversation/workspace/taskOutcome'
import { t } from '../../i18n'
import { resolveNewTaskType, resolveTaskType } from '../../tasks/taskTypes'
import { useTaskStore } from '../../tasks/useTaskStore'
import { showToast } from '../../ui/feedback'
import { prepareAttachments } from '../attachments/prepareAttachments'
import { bindLocalExpert } from './bindLocalExpert'
import { composeTurn } from './composeTurn'
import type { OutgoingMessage } from './outgoingMessage'
import { recordMessage } from './recordMessage'
import { isBusy, whileSending } from './sendingTasks'

/** Messages whose attachments are on their way, by task. */
const preparing = shallowReactive(new Map<string, OutgoingMessage>())

export const messageInPreparation = (taskId: string): OutgoingMessage | undefined =>
  preparing.get(taskId)

function reportExpert(session_id: string, { id, name, agent_code }: HomeExpertLite): void {
  const expert = { expert_id: String(id), expert_name: name, agent_code }
  reportBusiness({ name: 'expert_summon', ...expert, scene: 'chat', session_id })
}

async function deliver(taskId: string, message: OutgoingMessage): Promise<boolean> {
  const workspace = useChatSessions().workspaceFor(taskId)
  const task = useTaskStore().getById(taskId)
  const taskType = task ? resolveTaskType(task) : resolveNewTaskType(message.taskType)
  preparing.set(taskId, message)
  const [attachments, expertSlug] = await Promise.all([
    prepareAttachments(message.attachments, taskType, taskId),
    bindLocalExpert(message.expert, taskType),
  ]).finally(() => preparing.delete(taskId))
  // The task was deleted meanwhile, or belongs to an account that has left.
  if (workspaces.get(taskId) !== workspace) return true
  // A question of the agent was answered meanwhile.
  if (workspace.isPrompting.value) return false
  recordMessage(taskId, message, taskType)
  if (message.expert) reportExpert(taskId, message.expert)
  const turn = composeTurn(message, attachments, { taskId, taskType, expertSlug })
  // The turn shows its failure itself.
  await workspace.send(...turn).catch(() => {})
  return true
}

/**
 * Turns a message into a turn of its task, and resolves when the turn is over. False when nothing was
 * sent: then the message is still its sender's.
 */
export async function sendMessage(taskId: string, message: OutgoingMessage): Promise<boolean> {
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
