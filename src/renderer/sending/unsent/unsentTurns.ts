import { shallowReactive } from 'vue'
import { actionOf } from '../../../shared/errors/turn'
import type { ChatTurn } from '../../conversation/chatTurn'
import { errorBlock } from '../../conversation/store/lifecycle/errorBlock'
import { newTurn } from '../../conversation/store/lifecycle/newTurn'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { t } from '../../i18n'
import { buildAttachmentSendPayload } from '../../composer/attachments/sendPayload'
import { saveMessage } from './keptMessages'
import type { KeptMessage } from './keptMessages'
import { isHeld } from './timesSaid'

/** A message that its agent doesn't have, and how the conversation shows it. */
export interface UnsentTurn {
  message: KeptMessage
  turn: ChatTurn
}

const unsent = new WeakMap<ChatWorkspace, UnsentTurn[]>()

export function unsentTurns(workspace: ChatWorkspace): UnsentTurn[] {
  const known = unsent.get(workspace) ?? shallowReactive<UnsentTurn[]>([])
  unsent.set(workspace, known)
  return known
}

export function removeUnsentTurn(workspace: ChatWorkspace, gone: UnsentTurn): void {
  const turns = unsentTurns(workspace)
  const index = turns.indexOf(gone)
  if (index >= 0) turns.splice(index, 1)
}

/**
 * Without a reason of its own it only says that the agent doesn't have the message. One that its author
 * stopped has not failed.
 */
function asUnsent(turn: ChatTurn, isStopped = false): ChatTurn {
  if (isStopped) return { ...turn, status: 'cancelled', stopReason: 'cancelled' }
  const action = actionOf(t, 'retry')
  const reason = errorBlock({ message: t('chat.page.unsent'), action, actions: [action] })
  const isExplained = turn.blocks.some(({ type }) => type === 'error')
  return { ...turn, status: 'error', blocks: isExplained ? turn.blocks : [reason] }
}

/** A message from before the page was loaded. */
export function toUnsentTurn(message: KeptMessage): UnsentTurn {
  const { prompt, attachments, inspirations, expert, skill } = message
  const shown = attachments.map(({ dataUrl, filePath, mediaType, ...attachment }) => ({
    ...attachment,
    uri: dataUrl ?? filePath ?? '',
    mimeType: mediaType,
  }))
  const { bubbleImages, bubbleFiles } = buildAttachmentSendPayload(shown, prompt)
  const meta = { inspirations, skill: skill ?? undefined }
  const turn = newTurn(prompt, expert?.name, bubbleImages, bubbleFiles, meta)
  return { message, turn: asUnsent({ ...turn, id: `unsent-${message.id}` }, message.isStopped) }
}

/** One that this page has just tried to send. */
export function leaveUnsent(
  taskId: string,
  workspace: ChatWorkspace,
  kept: KeptMessage,
  turn: ChatTurn,
): void {
  const isStopped = turn.stopReason === 'cancelled'
  const message = { ...kept, isStopped }
  if (isStopped) void saveMessage(taskId, message)
  workspace.withdrawTurn(turn)
  unsentTurns(workspace).push({ message, turn: asUnsent(turn, isStopped) })
}

/** The agent now has these words once more, but from another message. */
export function noteSaid(taskId: string, workspace: ChatWorkspace, prompt: string): void {
  const left = unsentTurns(workspace)
  for (const [index, unsent] of left.entries()) {
    if (unsent.message.prompt !== prompt) continue
    const message = { ...unsent.message, timesSaid: unsent.message.timesSaid + 1 }
    left[index] = { ...unsent, message }
    void saveMessage(taskId, message)
  }
}

/** All that was said, in the order in which it was said. */
export function withUnsent(turns: ChatTurn[], left: readonly UnsentTurn[]): ChatTurn[] {
  if (left.length === 0) return turns
  const shown = [...turns]
  const inOrder = left
    // The agent may tell its past at any time.
    .filter(({ message }) => !isHeld(message, turns))
    .toSorted(
      ({ message: one }, { message: other }) =>
        one.place - other.place || Number(one.id) - Number(other.id),
    )
  for (const { message, turn } of inOrder.toReversed()) shown.splice(message.place, 0, turn)
  return shown
}
