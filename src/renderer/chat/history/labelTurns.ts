import type { ChatTurn } from '../../conversation/chatTurn'
import { useTaskStore } from '../../tasks/useTaskStore'

/** The agent doesn't remember which skill a message was for; the task's record does. */
export function fillTurnSkillsFromTask(taskId: string, turns: ChatTurn[]): void {
  const { turnSkillSlugs = [], turnSkillNames = [] } = useTaskStore().getById(taskId) ?? {}
  for (const [index, { userMessage }] of turns.entries()) {
    const slug = turnSkillSlugs[index]
    if (slug) userMessage.skill ??= { slug, name: turnSkillNames[index] || slug }
  }
}

/** Nor who answered. */
export function fillTurnExpertsFromTask(taskId: string, turns: ChatTurn[]): void {
  const { turnExpertNames = [], expertName } = useTaskStore().getById(taskId) ?? {}
  for (const [index, turn] of turns.entries())
    turn.expertName ||= turnExpertNames.length > 0 ? turnExpertNames[index] : expertName
}
