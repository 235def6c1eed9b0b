/*
 * Compares the messages stored for a task with the turns of its workspace, to restore those the
 * agent never got and to clear away those it did. Whether a message arrived is judged by how often
 * its prompt occurs among the turns. If one without a later turn remains, the task's outcome is
 * recorded as an error.
 */
import { recordOutcome } from '../../conversation/workspace/taskOutcome'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { dropMessage, isInHand, loadMessages } from './keptMessages'
import type { KeptMessage } from './keptMessages'
import { timesSaid } from './timesSaid'
import { removeUnsentTurn, toUnsentTurn, unsentTurns } from './unsentTurns'

/** Finds what earlier pages could not send. Only a past that came from the agent shows what it has. */
export async function findUnsent(taskId: string, workspace: ChatWorkspace): Promise<void> {
  const { turns, isInitialized } = workspace
  const found = unsentTurns(workspace)
  const all = await loadMessages(taskId)
  // A message sent anew lists the ids it replaces, so the older copies are left out and aren't
  // shown beside it.
  const replaced = new Set(all.flatMap(({ replaces = [] }) => replaces))
  const stored = all.filter(({ id }) => !replaced.has(id))
  // Counting copes with repeated wording: if "go on" had been said once before this message, it
  // takes a second occurrence to show that it arrived.
  const isHeld = ({ prompt, timesSaid: before }: KeptMessage) => timesSaid(prompt, turns) > before
  for (const message of stored) {
    const known = found.find((one) => one.message.id === message.id)
    if (isHeld(message) && !isInHand(message.id)) {
      if (known) removeUnsentTurn(workspace, known)
      // Before initialization the turns may not come from the agent, so the message only
      // disappears from view and its stored copy is kept.
      if (isInitialized.value) void dropMessage(taskId, message.id)
    } else if (!known && !isInHand(message.id)) found.push(toUnsentTurn(message))
  }
  const isLast = found.some(({ message }) => message.place >= turns.length)
  if (isLast && !workspace.isPrompting.value) recordOutcome(taskId, 'error', { isPast: true })
}
