import type { AssistantModelMessage, ModelMessage, ToolModelMessage, UserModelMessage } from 'ai'
import { isRecord } from '../../../src/shared/isRecord'
import type { Attachment, Picture } from '../../attachments/attachments'
import { promptText } from '../../types'
import type { PromptBlock, ToolRequest, Turn } from '../../types'
import { callIdFrom } from './callIdFrom'

/** Pictures of earlier messages that the model sees again where it remembers none. */
const RECALLED_PICTURES = 4

function noteOf({ name, path, problem }: Attachment): string {
  if (problem && !path) return `[Attached, but not readable: ${name} (${problem})]`
  return [`[Attached: ${path ?? name}]`, problem && `(${problem})`].filter(Boolean).join('\n')
}

export const picturesMessage = (
  pictures: Picture[],
  text = '[What the tools show:]',
): UserModelMessage => ({
  role: 'user',
  content: [
    { type: 'text', text },
    ...pictures.map(({ mimeType, data }) => ({
      type: 'image' as const,
      image: data,
      mediaType: mimeType,
    })),
  ],
})

function userMessage(text: string, attachments: Attachment[]): UserModelMessage {
  const whole = [text, ...attachments.map(noteOf)].filter(Boolean).join('\n\n')
  const pictures = attachments.flatMap(({ picture }) => picture ?? [])
  return pictures.length > 0 ? picturesMessage(pictures, whole) : { role: 'user', content: whole }
}

type Marked = Pick<AssistantModelMessage, 'providerOptions'>

/** With what its service wants back of it. */
export type ModelCall = ToolRequest & Marked
/** `after` is how much had been said before it. */
export type Thought = { text: string; after: number } & Marked

/** Services refuse a conversation in which a call has broken arguments. */
function readableArguments(text: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text)
    return isRecord(value) ? value : {}
  } catch {
    return {}
  }
}

type Words = Exclude<AssistantModelMessage['content'], string>

/** Thoughts stand where they came: some services compare them with what they know of the answer. */
function wordsOf(text: string, thoughts: Thought[]): Words {
  const words: Words = []
  let told = 0
  function say(end: number): void {
    const piece = text.slice(told, end)
    if (piece.trim()) words.push({ type: 'text', text: piece })
    told = end
  }
  for (const { text: thought, after, providerOptions } of thoughts) {
    say(after)
    words.push({ type: 'reasoning', text: thought, providerOptions })
  }
  say(text.length)
  return words
}

interface Said {
  text: string
  toolCalls?: ModelCall[]
  thoughts?: Thought[]
  marks?: Marked['providerOptions']
}

export const assistantMessage = ({
  text,
  toolCalls = [],
  thoughts = [],
  marks,
}: Said): AssistantModelMessage => ({
  role: 'assistant',
  content: [
    ...wordsOf(text, thoughts),
    ...toolCalls.map(({ id, name, arguments: args, providerOptions }) => ({
      type: 'tool-call' as const,
      toolCallId: id,
      toolName: name,
      input: readableArguments(args),
      providerOptions,
    })),
  ],
  ...(marks && { providerOptions: marks }),
})

/** Some services refuse a message that says nothing, as of an empty file. */
export const toolMessage = (id: string, name: string, text: string): ToolModelMessage => {
  const output = { type: 'text' as const, value: text || '(empty)' }
  return {
    role: 'tool',
    content: [{ type: 'tool-result', toolCallId: id, toolName: name, output }],
  }
}

type Conversation = Pick<Turn, 'prompt' | 'attachments' | 'history' | 'situation' | 'receive'>

/** What was said in sessions from before there was a memory, and in turns that broke off. */
async function pastMessages({ history, receive }: Conversation): Promise<ModelMessage[]> {
  const pictures = history.flatMap((message) =>
    message.role === 'user' ? message.attachments : [],
  )
  const recalled = new Set<PromptBlock>(
    pictures.filter(({ type }) => type === 'image').slice(-RECALLED_PICTURES),
  )
  const calls = history.flatMap((message) =>
    message.role === 'assistant' ? message.toolCalls : [],
  )
  const toolNames = new Map(calls.map(({ id, name }) => [id, name]))
  return Promise.all(
    history.map(async (message) => {
      if (message.role === 'assistant') {
        const { content: text, thought } = message
        const toolCalls = message.toolCalls.map((call) => ({ ...call, id: callIdFrom(call.id) }))
        const thoughts = thought ? [{ text: thought, after: 0 }] : []
        return assistantMessage({ text, toolCalls, thoughts })
      }
      if (message.role === 'tool')
        return toolMessage(
          callIdFrom(message.toolCallId),
          toolNames.get(message.toolCallId) ?? '',
          message.content,
        )
      const again = message.attachments.filter((block) => recalled.has(block))
      const others = message.attachments.filter((block) => !recalled.has(block))
      const seen = await receive(again)
      const known = (await receive(others)).map(({ name, path }) => ({ name, path }))
      return userMessage(message.content, [...known, ...seen])
    }),
  )
}

/** What a model reads of a turn before it answers, after what it remembers. */
export async function messagesFor(turn: Conversation): Promise<ModelMessage[]> {
  const said = [promptText(turn.prompt), turn.situation].filter(Boolean).join('\n\n')
  return [...(await pastMessages(turn)), userMessage(said, turn.attachments)]
}
