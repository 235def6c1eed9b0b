import type { ModelMessage } from 'ai'
import { userWords } from '../../../userWords'
import { cutTexts, isLasting } from './lighten'

/** What must not be forgotten of turns that a model no longer reads. */
export interface Past {
  userSaid: string[]
  files: string[]
  plan?: unknown
  skills: string[]
  summary: string
}

const HEADING = '[What happened before, in short]\n'

const textOf = ({ content }: ModelMessage): string =>
  typeof content === 'string'
    ? content
    : content.map((part) => (part.type === 'text' ? part.text : '')).join('\n')

function pastIn(text: string): Past | undefined {
  if (!text.startsWith(HEADING)) return undefined
  try {
    return JSON.parse(text.slice(HEADING.length)) as Past
  } catch {
    return { userSaid: [text.slice(HEADING.length)], files: [], skills: [], summary: '' }
  }
}

function takeUserMessage(past: Past, text: string): void {
  const earlier = pastIn(text)
  if (earlier) return void Object.assign(past, earlier)
  const said = userWords([{ type: 'text', text }])
  if (said) past.userSaid.push(said)
  for (const [, file] of text.matchAll(/^\[Attached: (.+)\]$/gm)) past.files.push(file!)
}

type Part = Exclude<(ModelMessage & { role: 'assistant' | 'tool' })['content'], string>[number]

function takePart(past: Past, part: Part): void {
  if (part.type === 'tool-call') {
    const { file_path: file, entries, plan } = (part.input ?? {}) as Record<string, unknown>
    if (['write', 'edit', 'copy'].includes(part.toolName) && typeof file === 'string')
      past.files.push(file)
    if (isLasting(part.toolName)) past.plan = entries ?? plan ?? past.plan
  }
  if (part.type === 'tool-result' && part.toolName.toLowerCase() === 'skill')
    if (part.output.type === 'text') past.skills.push(part.output.value)
}

/** The lasting facts of some messages, also of those that they sum up themselves. */
export function pastOf(messages: ModelMessage[]): Past {
  const past: Past = { userSaid: [], files: [], skills: [], summary: '' }
  for (const message of messages)
    if (message.role === 'user') takeUserMessage(past, textOf(message))
    else if (message.role !== 'system' && typeof message.content !== 'string')
      for (const part of message.content) takePart(past, part)
  return { ...past, files: [...new Set(past.files)], skills: [...new Set(past.skills)] }
}

export const toMessage = (past: Past): ModelMessage => ({
  role: 'user',
  content: HEADING + JSON.stringify(past, null, 1),
})

/** How many messages of the user one sums up. */
export const countSaid = (message?: ModelMessage): number =>
  (message && pastIn(textOf(message))?.userSaid.length) ?? 0

/** Without so many of the user's messages after the first, which mostly says what it is all about. */
export function withoutOlder(message: ModelMessage, count: number): ModelMessage {
  const past = count > 0 && pastIn(textOf(message))
  return past ? toMessage({ ...past, userSaid: past.userSaid.toSpliced(1, count) }) : message
}

/** A message in which no text is longer than this. */
export function shortenMessage(message: ModelMessage, length: number): ModelMessage {
  const past = pastIn(textOf(message))
  if (past) return toMessage(cutTexts(past, length))
  const cut = <Value>(value: Value) => cutTexts(value, length)
  if (typeof message.content === 'string')
    return { ...message, content: cut(message.content) } as ModelMessage
  const content = message.content.map((part) => {
    if (part.type === 'text') return { ...part, text: cut(part.text) }
    if (part.type === 'tool-call') return { ...part, input: cut(part.input ?? {}) }
    return part.type === 'tool-result' ? { ...part, output: cut(part.output) } : part
  })
  return { ...message, content } as ModelMessage
}
