/*
 * Asks the runtime for its providers and for the models of a service, and reads the untyped
 * answers into typed values. Both model requests go through `discover`, which limits the wait,
 * drops models without an id and turns failures into settings errors. They differ in what they
 * send: an address with its protocol, or a configured provider. `listProviders` does without
 * `discover`, and its errors reach the caller as they are.
 */
import { CUSTOM_MODEL_PROTOCOLS } from '../../../../shared/customModels'
import type { DiscoveredModel } from '../../../../shared/customModels'
import { isModelInput } from '../../../../shared/modelCapabilities'
import { within } from '../within'
import { joinProviders } from './providerDirectory'
import type { ProviderDirectory } from './providerDirectory'
import { recordsIn } from './records'
import type { Fields, SettingsCall } from './records'
import { asSettingsError, ZuvSettingsError } from './zuvSettingsError'

const DISCOVERY_MS = 15_000
const CATALOG_MS = 8_000

export interface Discovery {
  settingsNs: string
  baseURL: string
  api: string
  apiKey?: string
  timeoutMs?: number
}

/**
 * A result is at least 1 and so never falsy, on which the `&&` spreads in `toModel` rely. 10.7
 * gives 10; 0.5, -1, NaN and the string '10' give undefined.
 */
const wholeNumber = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value >= 1 ? Math.floor(value) : undefined

function toModel({ id, name, inputModalities, input, ...limits }: Fields): DiscoveredModel {
  // The first of the two that is an array is used, even an empty one.
  const kinds = [inputModalities, input].find(Array.isArray) ?? []
  // The set drops repeats. When no kind is left, `input` is missing from the model instead of
  // being an empty list.
  const accepted = [...new Set(kinds.filter(isModelInput))]
  const contextWindow = wholeNumber(limits.contextWindow)
  const maxTokens = wholeNumber(limits.maxTokens)
  return {
    id: String(id ?? ''),
    ...(typeof name === 'string' && { name }),
    ...(contextWindow && { contextWindow }),
    ...(maxTokens && { maxTokens }),
    ...(accepted.length > 0 && { input: accepted }),
  }
}

/** The model services that the runtime knows, and their models. */
export function createZuvModels(call: SettingsCall) {
  async function discover(settingsNs: string, request: object, ms: number, late: string) {
    try {
      // Called within the `try`, so that an error thrown at once is turned into a settings error
      // like a rejection.
      const asked = call('llm/discoverModels', { settingsNs, request })
      const reply = await within(asked, ms, () => new ZuvSettingsError('TIMEOUT', late))
      return recordsIn(reply, 'models')
        .map(toModel)
        .filter(({ id }) => id)
    } catch (error) {
      // The timeout from above passes through here too, and callers still find its code 'TIMEOUT'.
      throw asSettingsError(error)
    }
  }

  return {
    /** Fails when it can't be read whole: who saw half of it would take the rest for deleted. */
    async listProviders(): Promise<ProviderDirectory> {
      // Both are asked at once, and if either fails `joinProviders` isn't reached.
      const [configurable, active] = await Promise.all([
        call('llm/listConfigurableProviders', {}),
        call('llm/listProviders', {}),
      ])
      return joinProviders(configurable, active)
    },

    /** The models that a service offers at an address. */
    async discoverModels(discovery: Discovery): Promise<DiscoveredModel[]> {
      const { settingsNs, baseURL, api, apiKey, timeoutMs = DISCOVERY_MS } = discovery
      // Checked before anything is sent, so an unknown protocol fails at once with its own code,
      // whether or not the runtime answers.
      if (!CUSTOM_MODEL_PROTOCOLS.some((known) => known === api)) {
        const message = `不支持的协议：${api}（只允许 ${CUSTOM_MODEL_PROTOCOLS.join(' / ')}）`
        throw new ZuvSettingsError('INVALID_PROTOCOL', message)
      }
      // Names the limit in whole seconds: the default of 15000 ms reads as 15s.
      const late = `测试连接超时（${Math.round(timeoutMs / 1000)}s）：请检查 baseURL 是否可达、网络/代理是否正常`
      return discover(settingsNs, { baseURL, api, ...(apiKey && { apiKey }) }, timeoutMs, late)
    },

    /** The models that the runtime knows of a configured provider. */
    catalogModels: ({
      settingsNs,
      provider,
      timeoutMs = CATALOG_MS,
    }: {
      settingsNs: string
      provider: string
      timeoutMs?: number
    }): Promise<DiscoveredModel[]> =>
      discover(settingsNs, { provider }, timeoutMs, `读取 ${provider} 模型目录超时`),
  }
}
