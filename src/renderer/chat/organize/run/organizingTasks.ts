import { shallowReactive } from 'vue'

/** Tasks whose agent writes a plan, or whose plan is being laid out, whichever page is open. */
const organizing = shallowReactive(new Set<string>())
/** The turn whose plan is on its way to the canvas, by task. */
const writing = shallowReactive(new Map<string, string>())
/** The turn whose plan got there last. */
const organized = shallowReactive(new Map<string, string>())

export const isOrganizing = (taskId: string): boolean => organizing.has(taskId)
export const isWritingCanvas = (taskId: string): boolean => writing.has(taskId)
export const latestCanvasTurn = (taskId: string): string | undefined =>
  writing.get(taskId) ?? organized.get(taskId)

export const noteOrganized = (taskId: string, turnId: string): void =>
  void organized.set(taskId, turnId)

export async function whileOrganizing(taskId: string, work: () => Promise<void>): Promise<void> {
  organizing.add(taskId)
  return work().finally(() => organizing.delete(taskId))
}

export async function whileWriting<Result>(
  taskId: string,
  turnId: string,
  write: () => Promise<Result>,
): Promise<Result> {
  writing.set(taskId, turnId)
  return write().finally(() => writing.delete(taskId))
}
