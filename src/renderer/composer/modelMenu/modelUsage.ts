/*
 * Turns token counts and credit texts into the short figures that the model menu shows.
 */
import type { TurnUsage } from '../../conversation/chatTurn'
import { t } from '../../i18n'
import type { ModelGroup } from '../../models/modelOptions'

/**
 * 999 stays "999", while 1000 becomes "1.0K".
 */
const short = (tokens: number) =>
  tokens >= 1000 ? `${(tokens / 1000).toFixed(1)}K` : String(tokens)

/** How much of a model's context a conversation fills. */
export function describeUsage(groups: ModelGroup[], modelId: string, usage?: TurnUsage | null) {
  // An entry without a limit is passed over, so that the size reported with the usage can take its
  // place.
  const model = groups
    .flatMap(({ items }) => items)
    .find(({ id, maxAllowedSize }) => id === modelId && maxAllowedSize)
  const size = model?.maxAllowedSize ?? usage?.size ?? 0
  // A size of 0 ends here too, which keeps the division below from yielding NaN or Infinity.
  if (!usage || !size) return { percentage: 0, title: t('chat.input.contextUsed', { usage: '0%' }) }
  const percentage = Math.min(100, Math.max(0, (usage.used / size) * 100))
  const numbers = `${percentage.toFixed(1)}% · ${short(usage.used)} / ${short(size)}`
  return { percentage, title: t('chat.input.contextUsed', { usage: numbers }) }
}

/** The factor alone, such as "2x"; text without a number stays. */
export function formatCredits(credits: string): string {
  // Only the first number counts: "costs 2.5 times as much" gives "2.5x".
  const factor = /\d+(\.\d+)?/.exec(credits)
  return factor ? `${factor[0]}x` : credits
}
