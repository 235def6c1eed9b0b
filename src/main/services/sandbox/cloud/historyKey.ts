/*
 * Builds the text key by which the replay tells a repeated history frame: by offset if there is
 * one, else by message id, else by content.
 */
import { notificationMeta } from '../../../../shared/session'
import type { SessionNotification } from '../../../../shared/session'

function hashText(text: string): number {
  let hash = 5381
  for (let index = 0; index < text.length; index++)
    hash = (Math.imul(hash, 33) + text.charCodeAt(index)) | 0
  // Signed 32 bits, so a key can hold a minus sign.
  return hash
}

/** Names a frame of the history, so that one that comes twice is shown once. */
export function makeHistoryKey(frame: SessionNotification & { method?: string }): string {
  const kind = frame.update?.sessionUpdate ?? frame.method ?? 'unknown'
  const start = `${frame.sessionId ?? ''}#${kind}`
  const { offset, messageId } = notificationMeta(frame)
  if (offset != null) return `${start}#${offset}`
  if (messageId != null) return `${start}#m:${messageId}`
  // Two frames with equal updates but no offset or id count as one.
  const text = JSON.stringify(frame.update ?? '')
  return `${start}#h:${text.length}:${hashText(text)}`
}
