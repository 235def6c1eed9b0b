import type { ModelMessage } from 'ai'

const LEFT_OUT = '(Left out: the service refuses to pass it on to you.)'

/** The model reads that something is missing, and may ask for it in another way. */
export function withoutRefused(message: ModelMessage): ModelMessage {
  if (message.role !== 'tool') return { role: 'user', content: LEFT_OUT }
  const output = { type: 'text' as const, value: LEFT_OUT }
  const content = message.content.map((part) =>
    part.type === 'tool-result' ? { ...part, output } : part,
  )
  return { ...message, content }
}
