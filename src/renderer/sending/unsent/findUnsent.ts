import { recordOutcome } from '../../conversation/workspace/taskOutcome'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { dropMessage, isInHand, loadMessages } from './keptMessages'
import { isHeld } from './timesSaid'
import { removeUnsentTurn, toUnsentTurn, unsentTurns } from './unsentTurns'

/** Finds what earlier pages could not send. Only a past that came from the agent shows what it has. */
export async function findUnsent(taskId: string, workspace: ChatWorkspace): Promise<void> {
  const { turns, isInitialized } = workspace
  const found = unsentTurns(workspace)
  const all = await loadMessages(taskId)
  const replaced = new Set(all.flatMap(({ replaces = [] }) => replaces))
  const stored = all.filter(({ id }) => !replaced.has(id))
  for (const message of stored) {
    const known = found.find((one) => one.message.id === message.id)
    // What this page knows may be newer than what was read.
    if (isHeld(known?.message ?? message, turns) && !isInHand(message.id)) {
      if (known) removeUnsentTurn(workspace, known)
      if (isInitialized.value) void dropMessage(taskId, message.id)
    } else if (!known && !isInHand(message.id)) found.push(toUnsentTurn(message))
  }
  const hasFailed = found.some(({ message }) => !message.isStopped && message.place >= turns.length)
  if (hasFailed && !workspace.isPrompting.value) recordOutcome(taskId, 'error', { isPast: true })
}
