import { shallowReactive } from 'vue'
import { tellWhichWork } from '../../tasks/tasksAtWork'
import type { ChatWorkspace } from '../workspace/useChatWorkspace'
import { turnSlots } from './turnSlots'

/**
 * Task id to its conversation. It stays for as long as the page lives, so that a turn goes on while
 * the user looks at something else.
 */
export const workspaces = shallowReactive(new Map<string, ChatWorkspace>())

tellWhichWork((taskId) => {
  const workspace = workspaces.get(taskId)
  return Boolean(workspace?.isPrompting.value || workspace?.hasWaitingAskUser.value)
})

/** Ends a task's conversation here and on the host; the task can be opened again. */
export function releaseWorkspace(taskId: string): void {
  turnSlots.release(taskId)
  const workspace = workspaces.get(taskId)
  workspaces.delete(taskId)
  void workspace?.abort()
  workspace?.dispose()
  void window.api?.sandbox.removeSession(taskId).catch(() => {})
}

/** What ends the conversations that stay with a page of their own; each goes on with its next message. */
const others = new Set<() => void>()

/** Answers how to withdraw it. */
export function releaseWithAll(release: () => void): () => void {
  others.add(release)
  return () => void others.delete(release)
}

/** For whatever makes the host close its sessions: a workspace that missed it could never send again. */
export function releaseAll(): void {
  for (const taskId of workspaces.keys()) releaseWorkspace(taskId)
  for (const release of others) release()
  turnSlots.releaseAll()
}
