import { CUSTOM_MODEL_PROTOCOLS } from '../../src/shared/customModels'
import type { CustomModelEntry, CustomModelProtocol } from '../../src/shared/customModels'
import { isRecord } from '../../src/shared/isRecord'
import type { ModelProvider } from '../../src/shared/localRuntime'
import { isModelInput } from '../../src/shared/modelCapabilities'
import type { Layer } from '../settings/layers'
import type { Settings } from '../settings/settings'
import { ADDED_SERVICES, BUILT_IN_SERVICE } from '../settings/shipped'

/** A service as the settings have it. */
export interface ModelService extends ModelProvider {
  baseURL: string
  /** Undefined when it is none that is spoken here. */
  api?: CustomModelProtocol
  /** The name of its key. */
  keyName: string
  models: CustomModelEntry[]
  /** The one that ships stays out of sight until the user has set something of it. */
  isOffered: boolean
}

export const canAnswer = ({ baseURL, api }: ModelService) => Boolean(baseURL && api)

const textOr = (value: unknown, other: string) =>
  typeof value === 'string' && value ? value : other

const tokens = (value: unknown) =>
  Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : undefined

/** Settings can be written by hand. */
function toModel(entry: unknown): CustomModelEntry[] {
  const { id, name, contextWindow, maxTokens, input, reasoningEfforts }: Layer = isRecord(entry)
    ? entry
    : {}
  if (typeof id !== 'string' || !id) return []
  return [
    {
      id,
      name: textOr(name, id),
      contextWindow: tokens(contextWindow),
      maxTokens: tokens(maxTokens),
      ...(Array.isArray(input) && { input: input.filter(isModelInput) }),
      ...(isRecord(reasoningEfforts) && { reasoningEfforts }),
    },
  ]
}

function toService(id: string, profile: Layer) {
  const { models } = profile
  return {
    id,
    name: textOr(profile.displayName, id),
    baseURL: textOr(profile.baseURL, ''),
    api: CUSTOM_MODEL_PROTOCOLS.find((known) => known === profile.api),
    keyName: textOr(profile.apiKeyEnv, ''),
    models: Array.isArray(models) ? models.flatMap(toModel) : [],
  }
}

/** All services that the settings name, whether they can answer or not. */
export function readModelServices(settings: Settings): ModelService[] {
  const { providers } = settings.read(ADDED_SERVICES).value
  const added = Object.entries(isRecord(providers) ? providers : {}).map(
    ([id, profile]): ModelService => ({
      ...toService(id, isRecord(profile) ? profile : {}),
      settingsNs: ADDED_SERVICES,
      settingsPath: ['providers', id],
      declared: true,
      isOffered: true,
    }),
  )
  const { value, user } = settings.read(BUILT_IN_SERVICE)
  const builtIn: ModelService = {
    ...toService('deepseek', value),
    settingsNs: BUILT_IN_SERVICE,
    settingsPath: [],
    isOffered: Object.keys(user).length > 0,
  }
  return [...added, builtIn]
}
