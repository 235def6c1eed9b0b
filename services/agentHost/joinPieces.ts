/*
 * Shortens a list of messages by merging neighbouring pieces of one text. Each message yields a
 * key and its text, or nothing where it is no text piece; equal keys in a row grow the last
 * message of the result, and whatever else comes between ends that run.
 */
import { AGENT_METHODS, notificationMeta } from '../../src/shared/session'
import type { AgentMessage, SessionNotification } from '../../src/shared/session'

const PIECES = new Set(['agent_message_chunk', 'agent_thought_chunk'])

interface TextPiece {
  /** The same for all pieces of one text. */
  whole: string
  text: string
}

function textPieceOf({ method, params }: AgentMessage): TextPiece | undefined {
  if (method !== AGENT_METHODS.update) return undefined
  const notification = params as SessionNotification
  const { sessionUpdate, messageId, content } = notification.update
  const { type, text } = (content ?? {}) as { type?: string; text?: string }
  if (!PIECES.has(sessionUpdate) || type !== 'text' || text === undefined) return undefined
  const { requestId } = notificationMeta(notification)
  // The kind is part of the key, so a thought and an answer with the same messageId stay apart.
  return { whole: [sessionUpdate, messageId, requestId].join(), text }
}

function withText(message: AgentMessage, text: string): AgentMessage {
  const params = message.params as SessionNotification
  return {
    ...message,
    params: { ...params, update: { ...params.update, content: { type: 'text', text } } },
  }
}

/** A past with each text in one message, which had come in thousands of pieces. */
export function joinPieces(messages: AgentMessage[]): AgentMessage[] {
  const joined: AgentMessage[] = []
  let last: TextPiece | undefined
  for (const message of messages) {
    const piece = textPieceOf(message)
    if (piece && piece.whole === last?.whole) {
      last.text += piece.text
      // With "He" and "llo" under one key, the message holding "He" is replaced by a copy holding
      // "Hello". Its other fields remain those of the first piece.
      joined.push(withText(joined.pop()!, last.text))
    } else {
      last = piece
      joined.push(message)
    }
  }
  return joined
}
