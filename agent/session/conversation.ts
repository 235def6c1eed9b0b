import { promptText } from '../types'
import type { AgentUpdate, ChatMessage, PromptBlock } from '../types'
import { isUpdate } from './records'
import type { SessionRecord, UpdateRecord } from './records'
import { readPrompt } from './readPrompt'

/** Of what tools were given and said, as much is recalled whole as a model can take in beside its work. */
const RECALLED_LENGTH = 100_000
const SHORT_LENGTH = 500

/** What a tool said, in either of the places where tools say it. */
export function outputOf({ content, rawOutput }: AgentUpdate): string[] {
  const shown = (Array.isArray(content) ? content : []).flatMap((item) => item?.content?.text ?? [])
  if (shown.length > 0) return shown
  return (Array.isArray(rawOutput) ? rawOutput : []).flatMap((item) => item?.text ?? [])
}

function addUserMessage(talk: ChatMessage[], { update }: UpdateRecord): void {
  const said = readPrompt([update.content].flat()) ?? []
  const attachments: PromptBlock[] = said.filter(({ type }) => type !== 'text')
  const last = talk.at(-1)
  // What nobody answered, perhaps because a picture was refused, is not shown again.
  if (last?.role === 'user')
    Object.assign(last, { content: `${last.content}\n\n${promptText(said)}`, attachments })
  else talk.push({ role: 'user', content: promptText(said), attachments })
}

/** What the assistant says before a tool answers belongs to one message. */
function assistantMessage(talk: ChatMessage[]): ChatMessage & { role: 'assistant' } {
  const last = talk.at(-1)
  if (last?.role === 'assistant') return last
  const message = { role: 'assistant' as const, content: '', thought: '', toolCalls: [] }
  talk.push(message)
  return message
}

function add(talk: ChatMessage[], record: UpdateRecord): void {
  const { update, meta } = record
  switch (update.sessionUpdate) {
    case 'user_message_chunk':
      return addUserMessage(talk, record)
    case 'agent_message_chunk':
      assistantMessage(talk).content += (update.content as PromptBlock).text ?? ''
      return
    case 'agent_thought_chunk':
      assistantMessage(talk).thought += (update.content as PromptBlock).text ?? ''
      return
    case 'tool_call':
      assistantMessage(talk).toolCalls.push({
        id: String(update.toolCallId),
        name: meta?.toolName ?? String(update.title),
        arguments: JSON.stringify(update.rawInput ?? {}),
      })
      return
    case 'tool_call_update': {
      const content = outputOf(update).join('\n') || String(update.status)
      talk.push({ role: 'tool', toolCallId: String(update.toolCallId), content })
    }
  }
}

/** They go as a whole: a model might write a shortened text again as it stands. */
const withoutLongTexts = (args: string): string =>
  JSON.stringify(JSON.parse(args), (_name, value) =>
    typeof value === 'string' && value.length > SHORT_LENGTH ? undefined : value,
  )

/** The oldest files and outputs are shortened first: what matters of them was said afterwards. */
function shortenWork(talk: ChatMessage[]): void {
  let length = 0
  const isTooMuch = (text: string) => {
    length += text.length
    return length > RECALLED_LENGTH && text.length > SHORT_LENGTH
  }
  for (const message of talk.toReversed())
    if (message.role === 'tool' && isTooMuch(message.content))
      message.content = `${message.content.slice(0, SHORT_LENGTH)}\n(The rest is left out.)`
    else if (message.role === 'assistant')
      for (const call of message.toolCalls)
        if (isTooMuch(call.arguments)) call.arguments = withoutLongTexts(call.arguments)
}

/** Models refuse a conversation in which a call has no result, as after a crash. */
function withoutOpenCalls(talk: ChatMessage[]): ChatMessage[] {
  const answered = new Set(talk.map((message) => message.role === 'tool' && message.toolCallId))
  return talk.flatMap((message) => {
    if (message.role !== 'assistant') return message
    const toolCalls = message.toolCalls.filter(({ id }) => answered.has(id))
    return message.content || toolCalls.length > 0 ? { ...message, toolCalls } : []
  })
}

/** Everything that was said and done in a session, as a model reads it. */
export function conversationOf(records: readonly SessionRecord[]): ChatMessage[] {
  const talk: ChatMessage[] = []
  for (const record of records) if (isUpdate(record)) add(talk, record)
  shortenWork(talk)
  return withoutOpenCalls(talk)
}
