import type { SessionUpdate } from '../../../../shared/session'
import { isFields } from '../wire'

/** The text of a message or thought chunk; a chunk of another kind has none. */
export function chunkText({ content, text }: SessionUpdate): string {
  const given =
    isFields(content) && (content.type ?? 'text') === 'text' ? content.text : (content ?? text)
  return typeof given === 'string' ? given : ''
}
