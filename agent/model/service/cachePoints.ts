import type { ModelMessage, SystemModelMessage } from 'ai'
import type { ModelSettings } from '../settings'

const providerOptions = { anthropic: { cacheControl: { type: 'ephemeral' } } }

/**
 * Anthropic-style services know again what they have read before only up to marked places. Others need
 * no marks. Without them a turn with many tools costs its user a multiple.
 */
export function withCachePoints(
  { api }: ModelSettings,
  system: string,
  messages: ModelMessage[],
): { system?: SystemModelMessage; messages: ModelMessage[] } {
  const marks = api === 'anthropic-messages' ? { providerOptions } : {}
  // From a mark they look back over some twenty parts only, and a step with many calls has more.
  const endOfLastRequest = messages.findLastIndex(({ role }) => role === 'assistant') - 1
  const marked = new Set([endOfLastRequest, messages.length - 1])
  return {
    ...(system && { system: { role: 'system', content: system, ...marks } }),
    messages: messages.map((message, index) =>
      marked.has(index) ? { ...message, ...marks } : message,
    ),
  }
}
