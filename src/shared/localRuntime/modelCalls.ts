/** A part of the runtime's settings: what it ships with, and what the user has laid over it. */
export interface SettingsNamespace {
  ns: string
  /** Another one with every change of the user's layer. */
  revision: string
  schema: object
  value: Record<string, unknown>
  base: Record<string, unknown>
  user: Record<string, unknown>
}

export interface SettingsChange {
  op: 'set' | 'unset'
  path: string[]
  value?: unknown
}

/** A service whose models answer here. */
export interface ModelProvider {
  id: string
  name: string
  /** Where its settings are; without any it can't be changed. */
  settingsNs?: string
  settingsPath?: string[]
  /** It is there only because settings say so. */
  declared?: boolean
}

export interface OfferedModel {
  id: string
  name?: string
  contextWindow?: number
  maxTokens?: number
  inputModalities?: string[]
}

/** What the runtime is asked about its settings, keys and model services. */
export interface ModelCalls {
  'settings/describe': { args: object; value: { namespaces: SettingsNamespace[] } }
  'settings/mutate': {
    args: { ns: string; ops: SettingsChange[]; expectedRevision?: string | number }
    value: SettingsNamespace
  }
  'credentials/describe': {
    args: { refs: string[] }
    value: Record<string, { configured: boolean }>
  }
  'credentials/set': { args: { ref: string; value: string }; value: null }
  'llm/listConfigurableProviders': { args: object; value: { providers: ModelProvider[] } }
  'llm/listProviders': {
    args: object
    value: {
      providers: ModelProvider[]
      /** What is set up, but can't answer. */
      failures: Array<{ id: string; name?: string; message: string }>
    }
  }
  'llm/discoverModels': {
    args: {
      settingsNs: string
      request: { provider: string } | { baseURL: string; api: string; apiKey?: string }
    }
    value: { models: OfferedModel[] }
  }
}
