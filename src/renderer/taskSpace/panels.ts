// Every mounted panel, and what is known of tasks whether they have one or not.
import { normalizeTaskType, TASK_TYPE_LOCAL } from '../../shared/taskType'
import type { PanelState } from './types'

/** By the page element that a panel stands in. */
export const instanceMap = new Map<Element, PanelState>()

const localTasks = new Set<string>()

export const isLocalTask = (taskId: string): boolean => localTasks.has(taskId)

export function registerTaskType(taskId: string, taskType: string): void {
  if (normalizeTaskType(taskType) === TASK_TYPE_LOCAL) localTasks.add(taskId)
  else localTasks.delete(taskId)
}

/** The panel around an element. */
export const findState = (element: Element): PanelState | undefined =>
  [...instanceMap.values()].find(({ root }) => root.contains(element))
