import { promptText } from '../types'
import type { ChatMessage } from '../types'
import { isUpdate } from './records'
import type { SessionRecord } from './records'
import { readPrompt } from './readPrompt'

const ROLES: Record<string, ChatMessage['role'] | undefined> = {
  user_message_chunk: 'user',
  agent_message_chunk: 'assistant',
}

/** What was said in a session, as a model reads it. */
export function conversationOf(records: readonly SessionRecord[]): ChatMessage[] {
  const talk: ChatMessage[] = []
  for (const record of records) {
    if (!isUpdate(record)) continue
    const role = ROLES[record.update.sessionUpdate]
    if (!role) continue
    const said = readPrompt([record.update.content].flat()) ?? []
    const text = promptText(said)
    const attachments = said.filter(({ type }) => type !== 'text')
    const last = talk.at(-1)
    if (last?.role !== role)
      talk.push({ role, content: text, ...(attachments.length > 0 && { attachments }) })
    else {
      last.content += role === 'user' ? `\n\n${text}` : text
      // What nobody answered, perhaps because a picture was refused, is not shown again.
      if (role === 'user') last.attachments = attachments
    }
  }
  return talk
}
