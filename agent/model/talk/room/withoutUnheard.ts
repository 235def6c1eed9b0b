import { isDeepStrictEqual } from 'node:util'
import type { ModelMessage, ToolModelMessage } from 'ai'

const output = {
  type: 'text',
  value: '(Left out: the service refuses to pass it on to you.)',
} as const

const withoutResults = (message: ToolModelMessage): ToolModelMessage => ({
  ...message,
  content: message.content.map((part) =>
    part.type === 'tool-result' ? { ...part, output } : part,
  ),
})

/**
 * The same conversation without what no model has answered to yet, such as a file that the filter of a
 * service refuses. Only the prompt stays; undefined when there is nothing else.
 */
export function withoutUnheard(
  messages: ModelMessage[],
  prompt: ModelMessage,
): ModelMessage[] | undefined {
  const start = messages.findLastIndex(({ role }) => role === 'assistant') + 1
  const unheard = messages.slice(start)
  const rest = unheard.flatMap((message) => {
    if (message.role === 'tool') return withoutResults(message)
    return message === prompt ? message : []
  })
  if (rest.length === 0 || isDeepStrictEqual(rest, unheard)) return undefined
  return [...messages.slice(0, start), ...rest]
}
