import type { ConversationState } from './state'
import type { Frame } from './frame'

const numberOf = (...values: unknown[]): number => {
  const found = values.find((value) => value != null)
  return typeof found === 'number' ? found : 0
}

/** Each update tells the whole state of the session's context. */
export const createUsageHandler =
  ({ usage }: ConversationState) =>
  ({ update }: Frame): void => {
    const { restoredInputTokens: restored } = update
    const cost = update.cost ?? update.restoredCost
    usage.value = {
      size: numberOf(update.size, update.restoredContextSize),
      used: numberOf(update.used, restored, update.inputTokens),
      inputTokens: numberOf(update.inputTokens, restored),
      outputTokens: numberOf(update.outputTokens, update.restoredOutputTokens),
      ...(cost != null && { cost }),
    }
  }
