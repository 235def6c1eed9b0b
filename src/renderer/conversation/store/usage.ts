/*
 * Reads the size and use of the context, the tokens and the cost out of one update, taking
 * restored values where live ones are absent.
 */
import type { TurnUsage } from '../chatTurn'
import type { Frame } from './frame'

const numberOf = (...values: unknown[]): number => {
  // A zero counts as told: 0 before 500 gives 0, while undefined before 500 gives 500.
  const found = values.find((value) => value != null)
  return typeof found === 'number' ? found : 0
}

/** Each update tells the whole state of the session's context. */
export function readUsage({ update }: Frame): TurnUsage {
  const { restoredInputTokens: restored } = update
  const cost = update.cost ?? update.restoredCost
  return {
    size: numberOf(update.size, update.restoredContextSize),
    used: numberOf(update.used, restored, update.inputTokens),
    inputTokens: numberOf(update.inputTokens, restored),
    outputTokens: numberOf(update.outputTokens, update.restoredOutputTokens),
    ...(cost != null && { cost }),
  }
}
