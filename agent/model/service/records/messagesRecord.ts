/*
 * Fills in the token counts that a message's first and closing records may lack. The zero comes
 * first, so a number that was sent replaces it, while null is dropped.
 */
import { isRecord } from '../../../../src/shared/isRecord'
import { numbersIn } from './fields'
import type { Fields } from './fields'

/** Some Anthropic-style services count nothing, or only at the end. */
export function soundMessagesRecord(record: Fields): Fields {
  const { type, message } = record
  if (type === 'message_start' && isRecord(message))
    return {
      ...record,
      message: { ...message, usage: { input_tokens: 0, ...numbersIn(message.usage) } },
    }
  if (type === 'message_delta')
    return { ...record, usage: { output_tokens: 0, ...numbersIn(record.usage) } }
  return record
}
