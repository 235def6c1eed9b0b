import type { Layer } from './layers'

interface Shipped {
  /** What may be set, as a JSON schema. */
  schema: { type: 'object'; properties: Record<string, { type: string }> }
  base: Layer
}

const schema = (...properties: Array<[name: string, type: string]>): Shipped['schema'] => ({
  type: 'object',
  properties: Object.fromEntries(properties.map(([name, type]) => [name, { type }])),
})

export const ADDED_SERVICES = 'llm-pi-ai'
export const BUILT_IN_SERVICE = 'llm-deepseek'
export const DEFAULT_MODEL = 'agent-default-model'

/** The settings by their names, as they are before the user changes them. */
export const SHIPPED: Record<string, Shipped> = {
  [ADDED_SERVICES]: { schema: schema(['providers', 'object']), base: {} },
  [BUILT_IN_SERVICE]: {
    schema: schema(
      ['displayName', 'string'],
      ['baseURL', 'string'],
      ['api', 'string'],
      ['apiKeyEnv', 'string'],
      ['models', 'array'],
    ),
    base: {
      displayName: 'DeepSeek',
      baseURL: 'https://api.deepseek.com',
      api: 'openai-completions',
      apiKeyEnv: 'DEEPSEEK_API_KEY',
      models: [
        { id: 'deepseek-chat', contextWindow: 131072, maxTokens: 8192, input: ['text'] },
        { id: 'deepseek-reasoner', contextWindow: 131072, maxTokens: 65536, input: ['text'] },
      ],
    },
  },
  [DEFAULT_MODEL]: { schema: schema(['provider', 'string'], ['model', 'string']), base: {} },
}
