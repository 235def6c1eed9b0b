/*
 * Turns a turn and its history into the list of messages that a chat endpoint takes. Past messages
 * are converted one by one, and the new prompt comes last, built by the same function as earlier
 * user messages. Only the latest pictures of the history are loaded again; other earlier
 * attachments are just named.
 */
import { nameOf } from '../attachments/attachments'
import type { Attachment } from '../attachments/attachments'
import { promptText } from '../types'
import type { PromptBlock, ToolRequest, Turn } from '../types'
import type { ModelMessage } from './chatStream'

/** Pictures of earlier messages that the model sees again; each weighs as much as a page of text. */
const RECALLED_PICTURES = 4

function noteOf({ name, path, problem }: Attachment): string {
  if (problem) return `[Attached, but not readable: ${name} (${problem})]`
  return `[Attached: ${path ?? name}]`
}

function userMessage(text: string, attachments: Attachment[]): ModelMessage {
  // Empty text is dropped, so a message of attachments alone doesn't open with blank lines.
  const whole = [text, ...attachments.map(noteOf)].filter(Boolean).join('\n\n')
  const pictures = attachments.flatMap(({ picture }) => picture ?? [])
  // Without pictures the content stays a plain string; with them it is a list whose first part is
  // the text.
  if (pictures.length === 0) return { role: 'user', content: whole }
  const shown = pictures.map(({ mimeType, data }) => ({
    type: 'image_url',
    image_url: { url: `data:${mimeType};base64,${data}` },
  }))
  return { role: 'user', content: [{ type: 'text', text: whole }, ...shown] }
}

/** Endpoints refuse a conversation in which a call has broken arguments. */
function readableArguments(text: string): string {
  // Arguments cut off as in '{"file_path": "a.md", "cont' are sent back as '{}'.
  try {
    JSON.parse(text)
    return text
  } catch {
    return '{}'
  }
}

export const assistantMessage = (content: string, calls: ToolRequest[]): ModelMessage => ({
  role: 'assistant',
  content: content || null,
  ...(calls.length > 0 && {
    tool_calls: calls.map(({ id, name, arguments: args }) => ({
      id,
      type: 'function',
      function: { name, arguments: readableArguments(args) },
    })),
  }),
})

export const toolMessage = (id: string, content: string): ModelMessage => ({
  role: 'tool',
  tool_call_id: id,
  content,
})

async function pastMessages({ history, receive }: Turn): Promise<ModelMessage[]> {
  const pictures = history.flatMap((message) =>
    message.role === 'user' ? message.attachments : [],
  )
  // Counted over the whole history and matched by identity: of five pictures the first is only
  // named, even if all came in one message.
  const recalled = new Set<PromptBlock>(
    pictures.filter(({ type }) => type === 'image').slice(-RECALLED_PICTURES),
  )
  // Promise.all keeps the order of the history, whichever attachments load first.
  return Promise.all(
    history.map(async (message) => {
      if (message.role === 'assistant') return assistantMessage(message.content, message.toolCalls)
      if (message.role === 'tool') return toolMessage(message.toolCallId, message.content)
      const again = message.attachments.filter((block) => recalled.has(block))
      const others = message.attachments.filter((block) => !recalled.has(block))
      const seen = await receive(again)
      const known = others.map((block) => ({ name: nameOf(block) }))
      return userMessage(message.content, [...known, ...seen])
    }),
  )
}

/** What a model reads before it answers a turn. */
export async function messagesFor(turn: Turn): Promise<ModelMessage[]> {
  // The situation goes into the last message, behind the prompt, so the messages before it don't
  // change with it.
  return [
    ...(turn.systemPrompt ? [{ role: 'system' as const, content: turn.systemPrompt }] : []),
    ...(await pastMessages(turn)),
    userMessage(
      [promptText(turn.prompt), turn.situation].filter(Boolean).join('\n\n'),
      turn.attachments,
    ),
  ]
}
