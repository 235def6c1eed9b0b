import type { ModelSelection } from '../../../../shared/localRuntime'
import { selectionKey } from './modelCatalog'
import type { LocalModel } from './modelCatalog'

/** The model that a page means, which names it with its provider or, as earlier ones did, alone. */
export function resolveSelection(wanted: string, models: LocalModel[]): ModelSelection {
  const found =
    models.find((model) => selectionKey(model) === wanted) ??
    onlyOne(models.filter(({ model, label }) => wanted && [model, label].includes(wanted)))
  if (found) return { provider: found.provider, model: found.model }
  const [first] = models
  if (first && wanted) throw new Error('所选模型已不可用，请刷新后重新选择')
  if (first) return { provider: first.provider, model: first.model }
  // Without a list the runtime has to judge. Names of models may have slashes themselves.
  const [, provider, model] = /^(.*?)\/(.+)$/.exec(wanted) ?? []
  return provider && model
    ? { provider, model }
    : { provider: 'default', model: wanted || 'default' }
}

function onlyOne(models: LocalModel[]): LocalModel | undefined {
  if (models.length > 1) throw new Error('模型标识不唯一，请重新选择具体模型服务')
  return models[0]
}
