import type { HostMessage } from '../inPage/messages'

const LARGE = 64 * 1024

/**
 * The browser ends when a message of 100 MB comes through its pipe, and is slow with smaller ones. So a
 * large value is only announced, and the page fetches it.
 */
export function lightened(reply: HostMessage, offer: (text: string) => string): HostMessage {
  if (reply.kind !== 'reply' || reply.value === undefined) return reply
  const { id, value } = reply
  try {
    const text = JSON.stringify(value)
    return text === undefined || text.length < LARGE
      ? reply
      : { kind: 'reply', id, at: offer(text) }
  } catch (error) {
    return { kind: 'reply', id, error: String(error) }
  }
}
