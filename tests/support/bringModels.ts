/*
 * Saves a provider through the page's own API, inside the browser, which is why its settings
 * travel as arguments of evaluate.
 */
import type { Page } from 'puppeteer-core'
import type { CustomModelEntry } from '../../src/shared/customModels'
import type { ModelService } from './modelService'

/** Enters a model service as the user's own, as the settings page would. */
export const bringModels = (
  page: Page,
  {
    baseURL,
    key: apiKey,
    models,
  }: Pick<ModelService, 'baseURL' | 'key'> & { models: CustomModelEntry[] },
) =>
  page.evaluate(
    async (given) => {
      const { listCustomProviders, saveCustomProvider } = window.api.sandbox
      // The save names the revision it builds on, so the list is read right before it.
      const { revision } = await listCustomProviders()
      const fixed = { route: 'mine', displayName: 'Mine', api: 'openai-completions' as const }
      await saveCustomProvider({ ...fixed, ...given, isNew: true, expectedRevision: revision! })
    },
    { baseURL, apiKey, models },
  )
