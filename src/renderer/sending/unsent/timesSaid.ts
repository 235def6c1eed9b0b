import type { ChatTurn } from '../../conversation/chatTurn'
import { parseUserQueryText } from '../../conversation/prompts/envelope'
import { parseInspirationPrompt } from '../../conversation/prompts/inspirations'

/** The same for what a user types and for what the agent tells of it later. */
const wordsOf = (text: string) =>
  parseUserQueryText(parseInspirationPrompt(text).text).content.replace(/\s+/g, '')

export const isSameText = (one: string, other: string): boolean => wordsOf(one) === wordsOf(other)

/** How often a conversation holds a message of these words. */
export function timesSaid(text: string, turns: readonly ChatTurn[]): number {
  const words = wordsOf(text)
  return turns.filter(({ userMessage }) => wordsOf(userMessage.content) === words).length
}

/** A message that the agent had after all is in its past once more than before. */
export const isHeld = (
  { prompt, timesSaid: before }: { prompt: string; timesSaid: number },
  turns: readonly ChatTurn[],
): boolean => timesSaid(prompt, turns) > before
