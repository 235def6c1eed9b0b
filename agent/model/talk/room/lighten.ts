import type { ModelMessage } from 'ai'
import { withoutPictures } from '../recall'

const SHORT_LENGTH = 500

/** Plans and instructions hold until the end. */
const LASTING = new Set(['skill', 'Skill', 'update_plan', 'enter_plan_mode', 'exit_plan_mode'])

export const isLasting = (toolName: string) => LASTING.has(toolName)

/** Long texts go as a whole: a model might write a shortened one again as it stands. */
const withoutLongTexts = (input: unknown): unknown =>
  JSON.parse(
    JSON.stringify(input ?? {}, (_name, value) =>
      typeof value === 'string' && value.length > SHORT_LENGTH ? undefined : value,
    ) ?? '{}',
  )

/** A message without the files, outputs and pictures in it: what matters of them was said afterwards. */
export function lighten(message: ModelMessage): ModelMessage {
  if (message.role === 'user') return withoutPictures(message, 'no longer shown')
  if (message.role === 'assistant' && typeof message.content !== 'string') {
    const content = message.content.map((part) =>
      part.type === 'tool-call' && !isLasting(part.toolName)
        ? { ...part, input: withoutLongTexts(part.input) }
        : part,
    )
    return { ...message, content }
  }
  if (message.role !== 'tool') return message
  return { ...message, content: message.content.map((part) => withShortOutput(part, SHORT_LENGTH)) }
}

type ToolPart = (ModelMessage & { role: 'tool' })['content'][number]

function withShortOutput(part: ToolPart, length: number): ToolPart {
  if (part.type !== 'tool-result' || part.output.type !== 'text') return part
  if (isLasting(part.toolName) || part.output.value.length <= length) return part
  const value = `${part.output.value.slice(0, length)}\n(The rest is left out.)`
  return { ...part, output: { type: 'text', value } }
}

/** Cuts every text to a length, as the last means. */
export const cutTexts = (messages: ModelMessage[], length: number): ModelMessage[] =>
  JSON.parse(
    JSON.stringify(messages, function (this: { type?: string }, name, value) {
      if (typeof value !== 'string' || value.length <= length) return value
      if (name === 'image' || name === 'signature' || this.type === 'reasoning') return value
      return `${value.slice(0, length)}\n(The rest is left out.)`
    }),
  )
