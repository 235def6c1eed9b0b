import type { CustomModelEntry, DiscoveredModel } from '../customModels'
import type { ModelCapabilities } from '../modelCapabilities'

/** Of the runtime's settings; a change names the one that it was made from. */
export type SettingsRevision = number | string

export interface CustomProviderSummary {
  /** Names the service for good; the user reads `displayName`. */
  route: string
  displayName: string
  baseURL: string
  /** As it is stored, so not always one of the protocols. */
  api: string
  models: CustomModelEntry[]
  credentialConfigured: boolean
  /** Only what the user added can be removed. */
  removable: boolean
}

export interface CustomProviderSnapshot {
  /** Without one nothing can be changed. */
  revision: SettingsRevision | null
  /** Whether this machine can keep keys. */
  secureStorageAvailable: boolean
  /** What no new service may be called. */
  takenRoutes: string[]
  providers: CustomProviderSummary[]
}

export interface CustomProviderSaveRequest {
  route: string
  /** Empty for the route. */
  displayName: string
  baseURL: string
  api: string
  models: CustomModelEntry[]
  /** Empty to keep the stored one. */
  apiKey: string
  isNew: boolean
  expectedRevision: SettingsRevision
}

export interface CustomProviderWriteResult {
  revision: SettingsRevision | null
  /** False when the change was made, but the key wasn't stored or cleaned up; `message` says so. */
  credentialsApplied: boolean
  message?: string
}

export interface DiscoverModelsRequest {
  route: string
  baseURL: string
  api: string
  /** Empty for the key that is stored under the route. */
  apiKey: string
}

/** A service whose settings the program manages. */
export interface LocalModelService {
  provider: string
  displayName: string
  modelCount: number
  /** The user has settings of their own for it. */
  overridden: boolean
  builtin: boolean
}

export interface ModelRemoval {
  removed: boolean
  /** Models that the service still has. */
  remaining: number
  /** The model that became the default one, when that had to move. */
  defaultModelSwitchedTo?: string
}

export interface ProviderReset {
  reset: boolean
  defaultModelSwitchedTo?: string
}

/**
 * The model services of tasks on this machine. Failures are told in Chinese, for the user; that somebody
 * else has changed the settings is known by the word "冲突" in them.
 */
export interface ModelServices {
  listCustomProviders: () => Promise<CustomProviderSnapshot>
  saveCustomProvider: (request: CustomProviderSaveRequest) => Promise<CustomProviderWriteResult>
  removeCustomProvider: (request: {
    route: string
    expectedRevision: SettingsRevision
  }) => Promise<CustomProviderWriteResult>
  discoverCustomModels: (request: DiscoverModelsRequest) => Promise<DiscoveredModel[]>
  /** Without a key it cleans up the one of a service that was removed. */
  retryCustomCredential: (request: { route: string; apiKey?: string }) => Promise<void>
  /** Whether a saved service answers, and else why not. */
  probeCustomProvider: (request: { route: string }) => Promise<{ ok: boolean; message: string }>
  /** What isn't known has no key in the answer. */
  lookupModelCapabilities: (request: {
    ids: string[]
  }) => Promise<Record<string, ModelCapabilities>>
  listLocalModelServices: () => Promise<LocalModelService[]>
  removeLocalModel: (request: { provider: string; model: string }) => Promise<ModelRemoval>
  resetLocalProvider: (request: { provider: string }) => Promise<ProviderReset>
}
