import { appendFileSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { ChatMessage } from '../../agent'
import type { AgentMessage, SessionNotification } from '../../src/shared/session'

const ROLES: Record<string, ChatMessage['role'] | undefined> = {
  user_message_chunk: 'user',
  agent_message_chunk: 'assistant',
}

/** A session's past: the messages that it sent, a line each. */
export function openSessionStore(folder: string, sessionId: string) {
  const file = path.join(folder, `${sessionId.replace(/[^\w-]/g, '_')}.jsonl`)
  const messages: AgentMessage[] = existsSync(file)
    ? readFileSync(file, 'utf8')
        .split('\n')
        .filter(Boolean)
        .map((line) => JSON.parse(line) as AgentMessage)
    : []

  return {
    messages,
    create(): void {
      mkdirSync(folder, { recursive: true })
      if (!existsSync(file)) writeFileSync(file, '')
    },
    append(message: AgentMessage): void {
      messages.push(message)
      appendFileSync(file, `${JSON.stringify(message)}\n`)
    },
    /** The conversation as a model reads it. */
    conversation(): ChatMessage[] {
      const talk: ChatMessage[] = []
      for (const { method, params } of messages) {
        if (method !== 'session/update') continue
        const { sessionUpdate, content } = (params as SessionNotification).update
        const role = ROLES[sessionUpdate]
        if (!role) continue
        const blocks = [content].flat() as Array<{ text?: string }>
        const text = blocks.map((block) => block?.text ?? '').join('')
        const last = talk.at(-1)
        if (last?.role === role) last.content += text
        else talk.push({ role, content: text })
      }
      return talk
    },
  }
}

export type SessionStore = ReturnType<typeof openSessionStore>
