import { until } from '@vueuse/core'
import { shallowRef } from 'vue'
import { turnSlots } from '../../conversation/sessions/turnSlots'
import { useChatSessions } from '../../conversation/sessions/useChatSessions'
import { workspaces } from '../../conversation/sessions/workspaces'
import { giveBack } from '../drafts/giveBack'
import type { TaskMessage } from './taskMessage'
import { keepMessage, letGo, named } from '../../sending/unsent/keptMessages'
import { messageInPreparation, sendMessage } from './sendMessage'
import { isBusy } from './sendingTasks'

/** A message that waits until the agent has finished with the one before. */
export interface QueuedMessage {
  taskId: string
  message: TaskMessage
}

const queue = shallowRef<QueuedMessage[]>([])
const served = new Set<string>()

export const queuedMessages = (taskId: string): QueuedMessage[] =>
  queue.value.filter((queued) => queued.taskId === taskId)

const remove = (gone: QueuedMessage) =>
  void (queue.value = queue.value.filter((queued) => queued !== gone))

/** Sends what waits for a task, one message each time that the task is free. */
async function serve(taskId: string): Promise<void> {
  const workspace = useChatSessions().workspaceFor(taskId)
  const isFree = () => !isBusy(taskId) && turnSlots.canAcquire(taskId)
  for (;;) {
    await until(isFree).toBe(true)
    const [next] = queuedMessages(taskId)
    // The task was deleted, or belongs to an account that has left.
    if (!next || workspaces.get(taskId) !== workspace) break
    remove(next)
    if (await sendMessage(taskId, next.message)) continue
    queue.value = [next, ...queue.value]
    // What keeps it from being sent would only be told again.
    await until(() => isBusy(taskId)).toBe(true)
  }
  for (const left of queuedMessages(taskId)) {
    remove(left)
    letGo(named(left.message).id)
  }
  served.delete(taskId)
}

export function enqueue(taskId: string, message: TaskMessage): void {
  const ahead = queuedMessages(taskId).map((queued) => queued.message)
  const onItsWay = messageInPreparation(taskId)
  const turns = workspaces.get(taskId)?.turns
  void keepMessage(taskId, named(message), turns, onItsWay ? [onItsWay, ...ahead] : ahead)
  queue.value = [...queue.value, { taskId, message }]
  if (served.has(taskId)) return
  served.add(taskId)
  void serve(taskId)
}

/** The user wants to have it back. */
export function takeBack(queued: QueuedMessage): void {
  remove(queued)
  giveBack(queued.taskId, queued.message)
}

/** Its agent can't be reached, or has forgotten the task. */
export const returnMessagesOf = (taskId: string): void => queuedMessages(taskId).forEach(takeBack)

/** Nobody would see them go out any more: they wait with their tasks. */
export function returnQueuedMessages(): void {
  queue.value.forEach(takeBack)
}
