import type { ModelProtocol, ModelSettings } from '../settings'

const FIELDS: Record<ModelProtocol, (effort: string) => object> = {
  'openai-completions': (effort) => ({ reasoning_effort: effort }),
  'openai-responses': (effort) => ({ reasoning: { effort } }),
  'anthropic-messages': (effort) => ({ output_config: { effort } }),
}

/** Puts how hard a model thinks into the request itself: the library takes only words that it knows. */
export function withEffort(
  { api = 'openai-completions', effort }: ModelSettings,
  fetch: typeof globalThis.fetch,
): typeof globalThis.fetch {
  if (!effort) return fetch
  return (address, options) => {
    const body = { ...JSON.parse(String(options?.body)), ...FIELDS[api](effort) }
    return fetch(address, { ...options, body: JSON.stringify(body) })
  }
}
