import { isDeepStrictEqual } from 'node:util'
import type { ModelMessage } from 'ai'
import { withoutPictures } from './withoutPictures'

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

/** Cuts every text in a value to a length. */
export const cutTexts = <Value>(given: Value, length: number): Value =>
  JSON.parse(
    JSON.stringify(given, (_name, value) =>
      typeof value === 'string' && value.length > length
        ? `${value.slice(0, length)}\n(The rest is left out.)`
        : value,
    ),
  )

const SHORTEST_PROMPT = 2000

/** Cut to a length: what the user wants stands at the beginning or at the end of a long text. */
function withoutMiddle(text: string, length: number): string {
  const half = Math.ceil(length / 2)
  const count = text.length - 2 * half
  if (count <= 0) return text
  return `${text.slice(0, half)}\n(Here ${count} letters are left out.)\n${text.slice(-half)}`
}

/** A share of the user's own words; the same message when they are few anyway. */
export function shortenPrompt(prompt: ModelMessage, share: number): ModelMessage {
  if (prompt.role !== 'user') return prompt
  const { content } = prompt
  const cut = (text: string) => withoutMiddle(text, Math.max(SHORTEST_PROMPT, text.length * share))
  const short =
    typeof content === 'string'
      ? cut(content)
      : content.map((part) => (part.type === 'text' ? { ...part, text: cut(part.text) } : part))
  return isDeepStrictEqual(short, content) ? prompt : { ...prompt, content: short }
}
