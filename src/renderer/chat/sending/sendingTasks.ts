import { shallowReactive } from 'vue'
import { workspaces } from '../../conversation/sessions/workspaces'
import { forgetWorkspaceImages } from '../../markdown/images/imageLoadCache'

/** Tasks with a message between its submission and the end of its turn, whichever page is open. */
const sendingTasks = shallowReactive(new Set<string>())

/** Tasks whose past is still coming in; what is said meanwhile waits for it. */
const openingTasks = shallowReactive(new Set<string>())

export function markOpening(taskId: string, isOpening: boolean): void {
  if (isOpening) openingTasks.add(taskId)
  else openingTasks.delete(taskId)
}

export const isSending = (taskId: string): boolean => sendingTasks.has(taskId)

/** The agent takes one message at a time. */
export const isBusy = (taskId: string): boolean =>
  isSending(taskId) ||
  openingTasks.has(taskId) ||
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
