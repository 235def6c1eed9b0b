/*
 * Answers what the settings screen and the model choice ask about services: which can be
 * configured, which can answer, and which models one has. Settings are read again at each call, so
 * a change shows at once, while the runtime's own agents are taken once from Models. Just a
 * discovery by address asks the service itself.
 */
import { listModels } from '../../agent'
import { CUSTOM_MODEL_PROTOCOLS } from '../../src/shared/customModels'
import type { ModelCalls, ModelProvider, OfferedModel } from '../../src/shared/localRuntime'
import { failure } from '../failure'
import type { Settings } from '../settings/settings'
import type { Models } from './models'
import { canAnswer, readModelServices } from './modelServices'
import type { ModelService } from './modelServices'

type Discovery = ModelCalls['llm/discoverModels']['args']['request']
type ServiceAddress = Exclude<Discovery, { provider: string }>

/**
 * Picks the fields one by one, because passing the service on whole would also carry its address
 * and key name into the reply.
 */
const toEntry = ({
  id,
  name,
  settingsNs,
  settingsPath,
  declared,
}: ModelService): ModelProvider => ({
  id,
  name,
  settingsNs,
  settingsPath,
  declared,
})

async function modelsAt({ baseURL, api: given, apiKey = '' }: ServiceAddress) {
  // Looking the protocol up in the known list also narrows its type; an unknown one fails before a
  // request is made.
  const api = CUSTOM_MODEL_PROTOCOLS.find((known) => known === given)
  if (!api) throw failure('PROTOCOL_UNKNOWN', `不支持的协议：${given}`)
  return listModels({ url: baseURL, key: apiKey, api })
}

/** What is known of the services whose models answer here. */
export function createModelDirectory(settings: Settings, { ownAgents }: Models) {
  function modelsOf(provider: string): OfferedModel[] {
    // Own agents come first, so one of them hides a service with the same id.
    const own = ownAgents.find(({ id }) => id === provider)
    if (own) return own.models.map(({ id, name }) => ({ id, name }))
    const service = readModelServices(settings).find(({ id }) => id === provider)
    if (!service) throw failure('PROVIDER_NOT_FOUND', `没有这个模型服务：${provider}`)
    return service.models.map(({ id, name, contextWindow, maxTokens, input }) => ({
      id,
      name,
      contextWindow,
      maxTokens,
      inputModalities: input,
    }))
  }

  return {
    configurable: () => ({ providers: readModelServices(settings).map(toEntry) }),

    /** Those that can answer; of the others it tells why they can't. */
    active(): ModelCalls['llm/listProviders']['value'] {
      const services = readModelServices(settings)
      // Address and protocol alone decide here: a service without models or a key is still listed
      // as a provider.
      const broken = services.filter((service) => !canAnswer(service))
      return {
        providers: [
          ...ownAgents.map(({ id }) => ({ id, name: id })),
          ...services.filter(canAnswer).map(toEntry),
        ],
        failures: broken.map(({ id, name }) => ({ id, name, message: '模型地址或协议无效' })),
      }
    },

    // Being async, it turns a throw from modelsOf into a rejection, just as a failure in modelsAt
    // arrives.
    discover: async (request: Discovery) => ({
      models: 'provider' in request ? modelsOf(request.provider) : await modelsAt(request),
    }),
  }
}

export type ModelDirectory = ReturnType<typeof createModelDirectory>
