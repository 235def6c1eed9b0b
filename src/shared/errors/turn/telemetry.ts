/*
 * Passes a turn's error to the given reporter as one business event.
 */
import type { BusinessEventPayload } from '../../reporting'

export interface TurnErrorReport {
  turn_id: string
  /** A turn of the stored history was reported when it happened. */
  isHistory?: boolean
  [field: string]: unknown
}

export function reportTurnErrorToYarrin(
  reportBusiness: (event: BusinessEventPayload) => void,
  { isHistory, ...fields }: TurnErrorReport,
): void {
  if (isHistory) return
  try {
    // Turn 7 gives chat_turn_error_7, the same key however often that turn is reported.
    const key = `chat_turn_error_${fields.turn_id}`
    reportBusiness({ name: 'chat_turn_error', _dedupe_key: key, ...fields })
  } catch (error) {
    // A reporter that throws must not disturb the chat.
    console.warn('[turnError] report failed:', error)
  }
}
