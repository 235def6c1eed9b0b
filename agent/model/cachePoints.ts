import type { ModelMessage, SystemModelMessage } from 'ai'
import type { ModelSettings } from './settings'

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
  const last = messages.at(-1)!
  return {
    ...(system && { system: { role: 'system', content: system, ...marks } }),
    messages: [...messages.slice(0, -1), { ...last, ...marks }],
  }
}
