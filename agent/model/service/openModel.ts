import type { LanguageModel } from 'ai'
import type { Refusal } from '../failure/readRefusal'
import type { ModelSettings } from '../settings'
import { withEffort } from './effort'
import { withRequestForm } from './form/requestForm'
import { soundCompletion } from './records/completionRecord'
import { soundMessagesRecord } from './records/messagesRecord'
import { thoughtDetails } from './records/thoughtDetails'
import { withSoundRecords } from './records/withSoundRecords'

/** Each protocol's library is loaded by the first prompt that needs it. */
export async function openModel(
  settings: ModelSettings,
  refused: readonly Refusal[],
  connect: typeof globalThis.fetch,
): Promise<LanguageModel> {
  const { url, key: apiKey, model, api = 'openai-completions' } = settings
  const fetch = withEffort(settings, withRequestForm(refused, connect))
  const baseURL = url.replace(/\/+$/, '')
  switch (api) {
    case 'openai-completions': {
      const { createOpenAICompatible } = await import('@ai-sdk/openai-compatible')
      return createOpenAICompatible({
        // Only under this name the library gives Gemini models their signatures back, which they insist on.
        name: 'google',
        baseURL,
        apiKey,
        fetch: withSoundRecords(fetch, soundCompletion),
        includeUsage: true,
        metadataExtractor: thoughtDetails,
      })(model)
    }
    case 'openai-responses': {
      const { createOpenAI } = await import('@ai-sdk/openai')
      return createOpenAI({ baseURL, apiKey, fetch }).responses(model)
    }
    case 'anthropic-messages': {
      const { createAnthropic } = await import('@ai-sdk/anthropic')
      // People copy the address with and without its version.
      return createAnthropic({
        baseURL: baseURL.replace(/(\/v1)?$/, '/v1'),
        apiKey,
        fetch: withSoundRecords(fetch, soundMessagesRecord),
      })(model)
    }
  }
}
