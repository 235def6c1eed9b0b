import type { ModelMessage } from 'ai'
import { callIdFrom } from '../../talk/callIdFrom'

/** Between what a tool says and what the user says stands an answer of the model. */
export const withAnswersToTools = (messages: ModelMessage[]): ModelMessage[] =>
  messages.flatMap<ModelMessage>((message, index) =>
    message.role === 'user' && messages[index - 1]?.role === 'tool'
      ? [{ role: 'assistant', content: 'OK.' }, message]
      : message,
  )

const renamed = <Part extends { type: string }>(part: Part): Part =>
  'toolCallId' in part ? { ...part, toolCallId: callIdFrom(String(part.toolCallId)) } : part

/** Calls and their results go by names of nine letters and digits. */
export const withShortCallIds = (messages: ModelMessage[]): ModelMessage[] =>
  messages.map((message) => {
    if (message.role === 'assistant' && typeof message.content !== 'string')
      return { ...message, content: message.content.map(renamed) }
    if (message.role === 'tool') return { ...message, content: message.content.map(renamed) }
    return message
  })
