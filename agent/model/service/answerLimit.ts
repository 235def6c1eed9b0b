import type { ModelSettings } from '../settings'
import type { ModelRequest } from './streamAnswer'

/** Rather too few, in any language. */
const BYTES_OF_A_TOKEN = 3
/** Asked for even when the estimate says that there is no room. */
const SHORTEST_ANSWER = 4096

/** Services refuse a request whose longest answer doesn't fit beside what was said before. */
export function answerLimit(
  { maxTokens, contextWindow = Infinity }: ModelSettings,
  { system, messages }: Pick<ModelRequest, 'system' | 'messages'>,
): number | undefined {
  if (maxTokens === undefined) return undefined
  const said = JSON.stringify(messages, (name, value) => (name === 'image' ? '' : value))
  const used = Buffer.byteLength(system + said) / BYTES_OF_A_TOKEN
  return Math.min(maxTokens, Math.max(SHORTEST_ANSWER, Math.floor(contextWindow - used)))
}
