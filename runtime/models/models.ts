/*
 * Joins the environment's model, the user's services and the practice agent into one list, and
 * finds the agent and model for a selection. The environment's model and the practice agent are
 * fixed at creation and exclude each other; services are read from the settings at each call. A
 * selection goes through resolve, a missing one through defaultOf, and the resulting provider then
 * opens the agent.
 */
import { createAgent, createPracticeAgent } from '../../agent'
import type { ModelSelection, ZuvCalls } from '../../src/shared/localRuntime'
import { matchCapabilities } from '../../src/shared/matchCapabilities'
import type { Credentials } from '../credentials'
import { failure } from '../failure'
import type { Settings } from '../settings/settings'
import { DEFAULT_MODEL } from '../settings/shipped'
import { canAnswer, readModelServices } from './modelServices'
import { agentProvider, serviceProvider } from './provider'
import type { Provider } from './provider'

export interface ModelsOptions {
  env: NodeJS.ProcessEnv
  offersPractice: boolean
  settings: Settings
  credentials: Credentials
}

/**
 * The wanted id may come unchecked from the settings; anything but a matching string is simply not
 * offered.
 */
const offers = ({ models }: Provider, wanted: unknown) => models.some(({ id }) => id === wanted)

/** What answers here: the model that the environment names, those of the user's services, or the practice agent. */
export function createModels({ env, offersPractice, settings, credentials }: ModelsOptions) {
  const isNamed = Boolean(env.AGENT_MODEL_URL && env.AGENT_MODEL)
  const named = isNamed ? [agentProvider('environment', createAgent(env, matchCapabilities))] : []
  const practice =
    offersPractice && !isNamed ? [agentProvider('practice', createPracticeAgent('settings'))] : []

  // Order counts: the first entry is the fallback default and the first to be searched for a model
  // without a provider. Services without models are dropped, so defaultOf can rely on a first
  // model.
  const providers = (): Provider[] => [
    ...named,
    ...readModelServices(settings)
      .filter((one) => one.isOffered && canAnswer(one) && one.models.length > 0)
      .map((service) => serviceProvider(service, credentials)),
    ...practice,
  ]

  /** The one that the settings name as long as it is offered, else the first there is. */
  function defaultOf(all: Provider[]): ModelSelection | undefined {
    // Provider and model count as a pair. If the settings name a model that its service no longer
    // has, the choice falls to the first provider in the list, not to another model of that
    // service.
    const { provider, model } = settings.read(DEFAULT_MODEL).value
    const chosen = all.find((one) => one.id === provider && offers(one, model))
    const first = chosen ?? all[0]
    return first && { provider: first.id, model: chosen ? String(model) : first.models[0]!.id }
  }

  /** "default" means any, unless a service or a model bears that very name. */
  function resolve(all: Provider[], wanted: ModelSelection): ModelSelection | undefined {
    const { provider, model } = wanted
    // The exact pair goes first, so a service really called default is found before the word is
    // read as a wildcard.
    if (all.some((one) => one.id === provider && offers(one, model))) return wanted
    // A named provider is never replaced by another: 'a/two' fails even if another service has
    // 'two'.
    if (provider !== 'default') return undefined
    if (model === 'default') return defaultOf(all)
    const anybody = all.find((one) => offers(one, model))
    return anybody && { provider: anybody.id, model }
  }

  return {
    /** Of these no settings tell. */
    ownAgents: [...named, ...practice],

    catalog(): ZuvCalls['session/modelCatalog']['value'] {
      const all = providers()
      const groups = all.map(({ id, models }) => ({
        provider: id,
        models: models.map((model) => ({ id: model.id, name: model.name })),
      }))
      return { groups, default: defaultOf(all) }
    },

    find(selection?: ModelSelection) {
      const all = providers()
      // With nothing resolved both names are undefined, no provider matches, and the throw below
      // is reached.
      const { provider, model } = (selection ? resolve(all, selection) : defaultOf(all)) ?? {}
      const found = all.find(({ id }) => id === provider)
      if (found && model)
        return { agent: found.open(model), model: found.models.find(({ id }) => id === model)! }
      throw failure(
        'MODEL_NOT_FOUND',
        all.length > 0 ? `没有这个模型：${selection?.model}` : '还没有可用的模型，请先添加模型服务',
      )
    },
  }
}

export type Models = ReturnType<typeof createModels>
