import { shallowReactive } from 'vue'
import { workspaces } from '../../conversation/sessions/workspaces'
import { forgetWorkspaceImages } from '../../markdown/images/imageLoadCache'

/** Tasks with a message between its submission and the end of its turn, whichever page is open. */
const sendingTasks = shallowReactive(new Set<string>())

/** How often the past of a task is being brought back; what is said meanwhile waits for it. */
const openings = shallowReactive(new Map<string, number>())

export async function whileOpening(taskId: string, open: () => Promise<void>): Promise<void> {
  const count = (change: number) => openings.set(taskId, (openings.get(taskId) ?? 0) + change)
  count(1)
  return open().finally(() => count(-1))
}

export const isSending = (taskId: string): boolean => sendingTasks.has(taskId)

/** The agent takes one message at a time. */
export const isBusy = (taskId: string): boolean =>
  isSending(taskId) ||
  Boolean(openings.get(taskId)) ||
  workspaces.get(taskId)?.isPrompting.value === true

export async function whileSending<Result>(
  taskId: string,
  send: () => Promise<Result>,
): Promise<Result> {
  sendingTasks.add(taskId)
  // The agent may draw each of them anew.
  forgetWorkspaceImages(taskId)
  return send().finally(() => sendingTasks.delete(taskId))
}
