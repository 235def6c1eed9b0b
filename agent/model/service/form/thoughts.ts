import type { AssistantModelMessage, ModelMessage } from 'ai'

type Part = Exclude<AssistantModelMessage['content'], string>[number]

/** Changes what a model has said. */
const inAnswers =
  (change: (parts: Part[], answer: AssistantModelMessage) => Partial<AssistantModelMessage>) =>
  (messages: ModelMessage[]): ModelMessage[] =>
    messages.map((message) => {
      if (message.role !== 'assistant' || typeof message.content === 'string') return message
      return { ...message, ...change(message.content, message) }
    })

const usesTools = (parts: Part[]) => parts.some(({ type }) => type === 'tool-call')

/** What a model thought before it used tools belongs to its work; other thoughts are over. */
export const withoutPastThoughts = inAnswers((parts) =>
  usesTools(parts)
    ? {}
    : { content: parts.filter(({ type }) => type !== 'reasoning'), providerOptions: undefined },
)

/** Every answer has a thought, be it a blank: to some services an empty one is none. */
export const withThoughts = inAnswers((parts) => {
  const hasThought = parts.some((part) => part.type === 'reasoning' && part.text)
  const content = hasThought ? parts : [{ type: 'reasoning' as const, text: ' ' }, ...parts]
  const unsigned = { anthropic: { signature: '' } }
  return {
    content: content.map((part) =>
      part.type === 'reasoning'
        ? { ...part, providerOptions: { ...unsigned, ...part.providerOptions } }
        : part,
    ),
  }
})

/** Gemini takes this for calls that it didn't make itself. */
const UNSIGNED = 'skip_thought_signature_validator'

export const withSignatures = inAnswers((parts) => {
  const isSigned = parts.some(
    (part) => part.type === 'tool-call' && part.providerOptions?.google?.thoughtSignature,
  )
  const providerOptions = { google: { thoughtSignature: UNSIGNED } }
  return {
    content: parts.map((part) =>
      part.type === 'tool-call' && !isSigned ? { ...part, providerOptions } : part,
    ),
  }
})

/** The same for Gemini behind OpenRouter. */
export const withThoughtDetails = inAnswers((parts, { providerOptions }) => {
  if (providerOptions?.openaiCompatible?.reasoning_details || !usesTools(parts)) return {}
  const details = parts.flatMap((part) =>
    part.type === 'tool-call'
      ? { type: 'reasoning.encrypted', data: UNSIGNED, id: part.toolCallId }
      : [],
  )
  return { providerOptions: { openaiCompatible: { reasoning_details: details } } }
})
