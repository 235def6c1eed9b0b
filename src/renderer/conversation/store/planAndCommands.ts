/*
 * Turns two kinds of agent update into blocks of a turn. A plan lives in one block that later
 * updates rewrite, while offered commands add a question and make the turn wait for the user.
 * Fields that aren't usable text get defaults, so the blocks hold complete entries.
 */
import type { ChatTurn, PlanEntry } from '../chatTurn'
import { findLastBlock } from './blocks'
import type { Frame } from './frame'
import { genBlockId } from './ids'
import { closeOpenText, closeOpenThinking } from './prose/proseBlocks'
import { listOf, textOf } from './wire'

/** Each update tells the whole plan; an empty one takes it away. */
export function handlePlan(turn: ChatTurn, { update }: Frame): void {
  const entries = listOf(update.entries).map(({ content, priority, status }) => ({
    content: textOf(content) ?? '',
    priority: textOf(priority) ?? 'medium',
    status: (textOf(status) ?? 'pending') as PlanEntry['status'],
  }))
  const plan = findLastBlock(turn, 'plan')
  // Only the entries are replaced, so the block keeps its id and its place among the others.
  if (plan && entries.length) plan.entries = entries
  else if (plan) turn.blocks.splice(turn.blocks.indexOf(plan), 1)
  else if (entries.length)
    turn.blocks.push({ id: genBlockId(), type: 'plan', entries, createdAt: Date.now() })
}

/** Offers what the agent can do next as choices of a question. */
export function handleAvailableCommands(turn: ChatTurn, { update }: Frame): void {
  const commands = listOf(update.availableCommands).map(({ name, description, input }) => ({
    name: textOf(name) ?? '',
    description: textOf(description) ?? '',
    input,
  }))
  // Without this the turn would wait for an answer to a question that offers nothing.
  if (commands.length === 0) return
  closeOpenText(turn)
  closeOpenThinking(turn)
  turn.status = 'waiting_user'
  turn.blocks.push({
    id: genBlockId(),
    type: 'ask_user',
    question: commands.map(({ description }) => description).join('\n'),
    status: 'waiting',
    commands,
    createdAt: Date.now(),
  })
}
