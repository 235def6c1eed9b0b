/*
 * Merges neighbouring messages of the user into one, so that the roles alternate before inForm
 * makes any other change. The given messages stay as they are.
 */
import type { ModelMessage, UserModelMessage } from 'ai'

const partsOf = ({ content }: UserModelMessage) =>
  typeof content === 'string' ? [{ type: 'text' as const, text: content }] : content

function joined(first: UserModelMessage, second: UserModelMessage): UserModelMessage {
  const contents = [first.content, second.content]
  const isPlain = contents.every((content) => typeof content === 'string')
  // Two strings stay a string, "a" and "b" giving "a\n\nb"; a list on either side turns both into
  // parts.
  const content = isPlain ? contents.join('\n\n') : [...partsOf(first), ...partsOf(second)]
  return { role: 'user', content }
}

/** After a turn without an answer two messages of the user follow each other, which many models refuse. */
export function joinUserMessages(messages: ModelMessage[]): ModelMessage[] {
  const alternating: ModelMessage[] = []
  for (const message of messages) {
    // The joined message is the last one again, so three in a row also end as one.
    const last = alternating.at(-1)
    if (last?.role === 'user' && message.role === 'user')
      alternating.splice(-1, 1, joined(last, message))
    else alternating.push(message)
  }
  return alternating
}
