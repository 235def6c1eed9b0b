import type { LanguageModel } from 'ai'
import type { ModelSettings } from './settings'

/** Each protocol's library is loaded by the first prompt that needs it. */
export async function openModel(
  { url, key: apiKey, model, api = 'openai-completions' }: ModelSettings,
  fetch: typeof globalThis.fetch,
): Promise<LanguageModel> {
  const baseURL = url.replace(/\/+$/, '')
  switch (api) {
    case 'openai-completions': {
      const { createOpenAICompatible } = await import('@ai-sdk/openai-compatible')
      return createOpenAICompatible({ name: 'service', baseURL, apiKey, fetch })(model)
    }
    case 'openai-responses': {
      const { createOpenAI } = await import('@ai-sdk/openai')
      return createOpenAI({ baseURL, apiKey, fetch }).responses(model)
    }
    case 'anthropic-messages': {
      const { createAnthropic } = await import('@ai-sdk/anthropic')
      // People copy the address with and without its version.
      return createAnthropic({ baseURL: baseURL.replace(/(\/v1)?$/, '/v1'), apiKey, fetch })(model)
    }
  }
}
