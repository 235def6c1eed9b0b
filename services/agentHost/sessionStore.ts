import { appendFileSync, existsSync, readFileSync } from 'node:fs'
import path from 'node:path'
import { promptText } from '../../agent'
import type { ChatMessage, PromptBlock } from '../../agent'
import type { AgentMessage, SessionNotification } from '../../src/shared/session'
import { createStore } from '../store'

const ROLES: Record<string, ChatMessage['role'] | undefined> = {
  user_message_chunk: 'user',
  agent_message_chunk: 'assistant',
}

function parse(line: string): AgentMessage[] {
  try {
    return line ? [JSON.parse(line)] : []
  } catch {
    return []
  }
}

export interface SessionSettings {
  systemPrompt: string
  model: string
}

const isId = (id: string) => /^[\w-]{1,64}$/.test(id)

export const isStoredSession = (folder: string, id: string) =>
  isId(id) && existsSync(path.join(folder, `${id}.json`))

/** A session's settings and its past: the messages that it sent, a line each. */
export function openSessionStore(folder: string, id: string) {
  const settings = createStore<SessionSettings>(folder, id, { systemPrompt: '', model: '' })
  const file = path.join(folder, `${id}.jsonl`)
  const messages = existsSync(file) ? readFileSync(file, 'utf8').split('\n').flatMap(parse) : []

  return {
    messages,
    settings: settings.get,
    configure: (changes: Partial<SessionSettings>) =>
      settings.change((current) => void Object.assign(current, changes)),
    append(message: AgentMessage): void {
      messages.push(message)
      // The line break comes first, so that a line that broke off spoils no other.
      appendFileSync(file, `\n${JSON.stringify(message)}`)
    },
    /** The conversation as a model reads it. */
    conversation(): ChatMessage[] {
      const talk: ChatMessage[] = []
      for (const { method, params } of messages) {
        if (method !== 'session/update') continue
        const { sessionUpdate, content } = (params as SessionNotification).update
        const role = ROLES[sessionUpdate]
        if (!role) continue
        const text = promptText([content].flat() as PromptBlock[])
        const last = talk.at(-1)
        if (last?.role === role) last.content += text
        else talk.push({ role, content: text })
      }
      return talk
    },
  }
}
