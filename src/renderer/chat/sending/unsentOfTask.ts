/*
 * Holds, for each workspace, one collection of messages that the agent doesn't have, and has it
 * searched again whenever the agent falls idle. The collection is made on first request and shared
 * by later callers with the same workspace. On top of that, a task whose latest message is left
 * unsent gets an error outcome in its record.
 */
import { effectScope, watch } from 'vue'
import { buildAttachmentSendPayload } from '../../composer/attachments/sendPayload'
import type { ChatTurn } from '../../conversation/chatTurn'
import { workspaces } from '../../conversation/sessions/workspaces'
import { newTurn } from '../../conversation/store/lifecycle/newTurn'
import { recordOutcome } from '../../conversation/workspace/taskOutcome'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { createUnsent } from '../../sending/unsent/createUnsent'
import type { Unsent, UnsentTurn } from '../../sending/unsent/createUnsent'
import type { TaskMessage } from './taskMessage'

export type UnsentOfTask = UnsentTurn<TaskMessage>

/**
 * Builds the turn that stands in for an unsent message on screen. An attachment's inline data wins
 * over its file path as the address, and with neither the address is empty.
 */
function toTurn({ prompt, attachments, inspirations, expert, skill }: TaskMessage): ChatTurn {
  const shown = attachments.map(({ dataUrl, filePath, mediaType, ...attachment }) => ({
    ...attachment,
    uri: dataUrl ?? filePath ?? '',
    mimeType: mediaType,
  }))
  const { bubbleImages, bubbleFiles } = buildAttachmentSendPayload(shown, prompt)
  const meta = { inspirations, skill: skill ?? undefined }
  return newTurn(prompt, expert?.name, bubbleImages, bubbleFiles, meta)
}

/**
 * Keyed by the workspace and not by the task id, so a new workspace for the same task starts with
 * its own collection, and an entry can be collected along with its workspace.
 */
const known = new WeakMap<ChatWorkspace, Unsent<TaskMessage>>()

/** What was said in a task that its agent doesn't have. */
export function unsentOf(taskId: string, workspace: ChatWorkspace): Unsent<TaskMessage> {
  const { turns, withdrawTurn, isPrompting, isInitialized } = workspace
  // Compared at each call, since the task's workspace can be removed or replaced while a message
  // is under way.
  const isOver = () => workspaces.get(taskId) !== workspace
  const existing = known.get(workspace)
  if (existing) return existing
  const unsent = createUnsent({ key: taskId, turns, withdrawTurn, toTurn, isOver })
  known.set(workspace, unsent)
  // An agent may take up a message whose reply was lost only after it has told its past.
  const findTaken = (isBusy: boolean) =>
    void (isBusy || unsent.left.length === 0 || unsent.find(isInitialized.value))
  // The scope is detached because the first caller may be a component: an ordinary watcher would
  // stop when that component unmounts, while the collection stays in use through the map.
  effectScope(true).run(() => watch(isPrompting, findTaken, { flush: 'sync' }))
  return unsent
}

/** A task with a message that could not be sent shows that in the list. */
export async function findUnsent(taskId: string, workspace: ChatWorkspace): Promise<void> {
  const { turns, isInitialized, isPrompting } = workspace
  const unsent = unsentOf(taskId, workspace)
  await unsent.find(isInitialized.value)
  // A place at or past the end means that no turn followed the message. With four turns, an unsent
  // message at place 4 marks the task as failed, one at place 2 doesn't. Messages that were
  // stopped don't count.
  const hasFailed = unsent.left.some(
    ({ message }) => !message.isStopped && message.place >= turns.length,
  )
  // While a turn is running, the task's status belongs to that turn, so an old failure isn't
  // recorded over it.
  if (hasFailed && !isPrompting.value) recordOutcome(taskId, 'error', { isPast: true })
}
