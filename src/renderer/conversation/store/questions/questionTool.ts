import type { Frame } from '../frame'
import { fieldsOf, listOf } from '../wire'
import type { Fields } from '../wire'

/** The questions in a tool's input, as the agent wrote them. */
export const questionsIn = (rawInput: unknown): Fields[] => listOf(fieldsOf(rawInput).questions)

/** Whether a tool call asks the user instead of doing something. */
export function isQuestionToolCall({ update, meta }: Frame): boolean {
  const toolName = meta.toolName || update.toolName
  const title = update.title || update.name
  return (
    toolName === 'AskUserQuestion' ||
    title === 'Ask User' ||
    questionsIn(update.rawInput).length > 0
  )
}
