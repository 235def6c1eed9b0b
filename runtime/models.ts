/*
 * Settles on at most one provider when created, and serves both the catalog and the lookup from
 * it. A model named by the environment wins over the practice agent. With neither, the catalog has
 * no groups and no default, and find throws.
 */
import { createAgent, practiceAgent } from '../agent'
import type { Agent } from '../agent'
import type { ModelSelection, ZuvCalls } from '../src/shared/localRuntime'
import { failure } from './failure'

interface Provider {
  id: string
  agent: Agent
}

/** The models that answer here: the one that the environment names, or else the practice agent. */
export function createModels(env: NodeJS.ProcessEnv, offersPractice: boolean) {
  // Both variables are needed; one alone counts as not named.
  const isNamed = Boolean(env.AGENT_MODEL_URL && env.AGENT_MODEL)
  const providers: Provider[] = isNamed
    ? [{ id: 'environment', agent: createAgent(env) }]
    : offersPractice
      ? [{ id: 'practice', agent: practiceAgent }]
      : []
  const [first] = providers

  return {
    catalog(): ZuvCalls['session/modelCatalog']['value'] {
      const groups = providers.map(({ id, agent }) => ({
        provider: id,
        models: agent.models.map((model) => ({ id: model.id, name: model.name })),
      }))
      // The default key is left out altogether when there is no provider.
      return {
        groups,
        ...(first && { default: { provider: first.id, model: first.agent.models[0]!.id } }),
      }
    },

    /** Without a choice the first model answers. */
    find({ provider, model }: ModelSelection = { provider: 'default', model: 'default' }) {
      // Provider and model fall back separately: provider 'default' with model 'x' looks for x in
      // the first provider, while a named provider with model 'default' gives that provider's
      // first model.
      const agent =
        provider === 'default' ? first?.agent : providers.find(({ id }) => id === provider)?.agent
      const found =
        model === 'default' ? agent?.models[0] : agent?.models.find(({ id }) => id === model)
      if (!agent || !found)
        throw failure(
          'MODEL_NOT_FOUND',
          first ? `没有这个模型：${model}` : '还没有可用的模型，请先添加模型服务',
        )
      return { agent, model: found }
    },
  }
}

export type Models = ReturnType<typeof createModels>
