import { cutText } from '../../shared/text/cutText'
import type { ChatTurn } from '../conversation/chatTurn'
import { isDefaultTaskTitle } from '../tasks/defaultTitles'

const MAX_LENGTH = 26

/** What the page calls a task: its own title, else its first question. Empty when there is neither. */
export function conversationTitle(taskTitle: string | undefined, turns: ChatTurn[]): string {
  if (taskTitle?.trim() && !isDefaultTaskTitle(taskTitle)) return taskTitle
  const questions = turns.map(({ userMessage }) => userMessage.content.trim())
  const first = questions.find(Boolean) ?? ''
  if (first.length <= MAX_LENGTH) return first
  return `${cutText(first, MAX_LENGTH)}...`
}
