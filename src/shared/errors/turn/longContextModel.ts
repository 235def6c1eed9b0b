import type { TaskType } from '../../taskType'
import type { CloudModel, TurnErrorDeps } from './types'

const LONG_CTX_BRAND_ORDER = ['deepseek', 'glm', 'kimi', 'minimax']

const capacity = (model?: CloudModel) => model?.maxAllowedSize ?? 0

function brandRank({ id }: CloudModel): number {
  const rank = LONG_CTX_BRAND_ORDER.findIndex((brand) => id.startsWith(brand))
  return rank < 0 ? LONG_CTX_BRAND_ORDER.length : rank
}

const tier = ({ id }: CloudModel) => (id.includes('pro') ? 2 : id.includes('flash') ? 1 : 0)

/** The cloud model that takes longer conversations than the selected one; local tasks get none. */
export function getPreferredLongCtxModel(
  deps: TurnErrorDeps,
  provider?: TaskType,
): { modelId: string; modelName: string } | undefined {
  if (provider === 'local') return undefined
  const { models, selectedId } = deps.cloudModels()
  const current = models.find((model) => model.id === selectedId)
  const [best] = models
    .filter((model) => model.id !== selectedId)
    .sort((a, b) => capacity(b) - capacity(a) || brandRank(a) - brandRank(b) || tier(b) - tier(a))
  if (!best || capacity(best) <= capacity(current)) return undefined
  return { modelId: best.id, modelName: best.label }
}
