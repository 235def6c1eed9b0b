import { useHomeComposerStore } from '../../handOver/useHomeComposerStore'
import { dropMessage } from '../../sending/unsent/keptMessages'

/** Messages that are back in the composers of their tasks, where what was only typed would be lost. */
const returned = new Map<string, string[]>()

export const noteReturned = (taskId: string, id: string): void =>
  void returned.set(taskId, [...(returned.get(taskId) ?? []), id])

/** They go out again, as a part of another message. */
export function takeReturned(taskId: string): string[] {
  const ids = returned.get(taskId) ?? []
  returned.delete(taskId)
  return ids
}

/** Their author has emptied the composer. */
export function dropReturned(taskId: string): void {
  // They still wait for their place in it.
  if (useHomeComposerStore().getChatInputDraft(taskId)) return
  for (const id of takeReturned(taskId)) void dropMessage(taskId, id)
}
