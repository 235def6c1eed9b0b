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
    const text = promptText(readPrompt([record.update.content].flat()) ?? [])
    const last = talk.at(-1)
    if (last?.role === role) last.content += text
    else talk.push({ role, content: text })
  }
  return talk
}
