/*
 * Covers the matching of model ids to known capabilities, and the look-up that puts a runtime's
 * catalogue before it. Fake runtimes count the calls and fail on demand, which shows when the
 * catalogue is loaded, shared or asked for again.
 */
import { expect, test, vi } from 'vitest'
import { matchCapabilities } from '../../../shared/matchCapabilities'
import { createModelCapabilities } from './modelCapabilities'

test.each([
  ['gpt-4o-2024-11-20', 128000],
  ['openai/gpt-4.1-mini', 1047576],
  ['claude-3-5-sonnet-20241022', 200000],
  ['deepseek-chat:latest', 131072],
  ['glm-4.6@latest', 200000],
  [' Kimi-K2 ', 131072],
  ['kimi-k2-0905-preview', undefined],
  ['o3-mini', undefined],
  ['gpt-4o-2024-11-20-latest', undefined],
  ['vendor/', undefined],
])('the context window of "%s" is known as %s', (id, contextWindow) => {
  expect(matchCapabilities(id)?.contextWindow).toBe(contextWindow)
})

// The exact `kimi-k2` wins although the loose match stands first. `gpt-4o` is listed without
// details, and that answer stands: nothing is filled in from elsewhere.
test('an exact entry goes before a loose one, and what the catalogue lists is not completed', () => {
  const catalog = [
    { id: 'x/kimi-k2', contextWindow: 1 },
    { id: 'kimi-k2', contextWindow: 2 },
    { id: 'gpt-4o' },
  ]
  expect(matchCapabilities('kimi-k2', catalog)).toEqual({ contextWindow: 2 })
  expect(matchCapabilities('gpt-4o', catalog)).toBeUndefined()
})

test('the catalogue is read once, and a provider that fails takes nothing from the others', async () => {
  const catalogModels = vi.fn(async ({ provider }: { provider: string }) => {
    if (provider === 'broken') throw new Error('Time-out')
    return [{ id: 'own', maxTokens: provider === 'first' ? 10 : 20 }]
  })
  const listProviders = async () => ({
    providers: [
      { id: 'broken' },
      { id: 'first', settingsNs: 'llm-pi-ai' },
      { id: 'second' },
      { id: 'elsewhere', settingsNs: 'llm-deepseek' },
    ],
  })
  const getRuntime = vi.fn(async () => ({ listProviders, catalogModels }))
  const { lookup } = createModelCapabilities({ getRuntime })
  // Blank ids are gone after trimming, so the runtime isn't even asked for.
  expect(await lookup(['', ' '])).toEqual({})
  expect(getRuntime).not.toHaveBeenCalled()
  // Both look-ups start together and share one load, hence a single call for each provider below.
  // `first` and `second` both list `own`, and the earlier provider's 10 is taken. `elsewhere`
  // belongs to another namespace and isn't asked.
  const [found] = await Promise.all([lookup([' own', 'own', 'none']), lookup(['own'])])
  expect(found).toEqual({ own: { maxTokens: 10 } })
  expect(catalogModels.mock.calls.map(([{ provider }]) => provider)).toEqual([
    'broken',
    'first',
    'second',
  ])
})

test('the built-in table answers until there is a runtime', async () => {
  const runtime = {
    listProviders: async () => ({ providers: [{ id: 'own' }] }),
    catalogModels: async () => [{ id: 'own', maxTokens: 10 }],
  }
  // Only the first request for the runtime fails; the second look-up must try again to find `own`.
  const getRuntime = vi.fn(async () => runtime).mockRejectedValueOnce(new Error('Not started'))
  const { lookup } = createModelCapabilities({ getRuntime })
  expect(await lookup(['o3', 'own'])).toEqual({
    o3: { contextWindow: 200000, maxTokens: 100000, input: ['text', 'image'] },
  })
  expect(await lookup(['own'])).toEqual({ own: { maxTokens: 10 } })
})
