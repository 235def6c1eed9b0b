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

/** A conversation that ends with its page, and goes on with its next message when all are released. */
interface OtherConversation extends Pick<ChatWorkspace, 'turns' | 'isPrompting'> {
  key: string
  release(): void
}

const others = new Set<OtherConversation>()

/** Answers how to withdraw it. */
export function releaseWithAll(conversation: OtherConversation): () => void {
  others.add(conversation)
  return () => void others.delete(conversation)
}

export const openConversations = () => [
  ...Array.from(workspaces, ([key, { turns, isPrompting }]) => ({ key, turns, isPrompting })),
  ...others,
]

/** For whatever makes the host close its sessions: a workspace that missed it could never send again. */
export function releaseAll(): void {
  for (const taskId of workspaces.keys()) releaseWorkspace(taskId)
  for (const { release } of others) release()
  turnSlots.releaseAll()
}
