import type { ModelMessage } from 'ai'

const LEFT_OUT = '(Left out: the service refuses to pass it on to you.)'

/** Stood in a request that was refused without a clear reason, and wasn't the prompt. */
type Suspected = ModelMessage & { isSuspected?: true }

const isSuspected = (message: Suspected) => message.isSuspected === true

/** Suspects what no model has answered to yet, such as a file that the filter of a service refuses. */
export function suspectUnheard(
  messages: ModelMessage[],
  isPrompt: (message: ModelMessage) => boolean,
): ModelMessage[] {
  const start = messages.findLastIndex(({ role }) => role === 'assistant') + 1
  return messages.map((message, index) =>
    index < start || isPrompt(message) ? message : { ...message, isSuspected: true },
  )
}

export const hasSuspected = (messages: ModelMessage[]) => messages.some(isSuspected)

/** The model reads that something is missing, and may ask for it in another way. */
export function withoutSuspected(message: ModelMessage): ModelMessage {
  if (!isSuspected(message)) return message
  if (message.role !== 'tool') return { role: 'user', content: LEFT_OUT }
  const output = { type: 'text' as const, value: LEFT_OUT }
  const content = message.content.map((part) =>
    part.type === 'tool-result' ? { ...part, output } : part,
  )
  return { ...message, content }
}
