import type { NotificationMeta, SessionNotification } from '../../../../shared/session'
import type { ChatTurn, TurnBlock } from '../../chatTurn'
import { useMessageStore } from '../useMessageStore'

let offset = 0

/** A notification as a cloud session sends it: each with a place of its own in the history. */
export const frame = (
  sessionUpdate: string,
  fields: object = {},
  meta: NotificationMeta = {},
): SessionNotification => ({
  sessionId: 'ses-1',
  update: { sessionUpdate, ...fields },
  _meta: { 'spindrel-ext': { offset: offset++, ...meta } },
})

const textBlock = (text: string) => ({ content: { type: 'text', text } })

export const says = (text: string, meta?: NotificationMeta) =>
  frame('agent_message_chunk', textBlock(text), meta)
export const thinks = (text: string, meta?: NotificationMeta) =>
  frame('agent_thought_chunk', textBlock(text), meta)
export const user = (text: string, meta?: NotificationMeta) =>
  frame('user_message_chunk', { content: [{ type: 'text', text }] }, meta)
export const ends = (stopReason = 'end_turn', meta?: NotificationMeta) =>
  frame('__spindrel_session_end_turn', { stopReason }, meta)

export const past: NotificationMeta = { mode: 'history' }

/** A block in a word or two. */
const inShort = (block: TurnBlock): string => {
  switch (block.type) {
    case 'text':
    case 'thinking':
      return `${block.type} ${block.content}`
    case 'tool_call':
      return `${block.title} ${block.status}`
    case 'ask_user':
      return `${block.question} ${block.status}`
    case 'error':
      return `error ${block.code}`
    default:
      return block.type
  }
}

export const blocksInShort = (turn?: ChatTurn) => turn?.blocks.map(inShort)

/** A store with helpers that tell it things and read it. */
export function converse(...options: Parameters<typeof useMessageStore>) {
  const store = useMessageStore(...options)
  return {
    ...store,
    hear: (...notifications: SessionNotification[]) =>
      notifications.forEach((notification) =>
        store.processNotification(notification, { detectAskUserAnswer: true }),
      ),
    /** Each turn as its user's text, its status and its blocks. */
    inShort: () =>
      store.turns.map((turn) => [
        turn.userMessage.content,
        turn.status,
        ...(blocksInShort(turn) ?? []),
      ]),
  }
}
