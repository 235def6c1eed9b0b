import { isRecord } from '../../../../shared/isRecord'
import type { SessionUpdate } from '../../../../shared/session'

/** The text of a message or thought chunk; a chunk of another kind has none. */
export function chunkText({ content, text }: SessionUpdate): string {
  const given =
    isRecord(content) && (content.type ?? 'text') === 'text' ? content.text : (content ?? text)
  return typeof given === 'string' ? given : ''
}
