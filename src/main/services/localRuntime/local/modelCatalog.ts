/*
 * Flattens the runtime's catalog of providers into one list of models and keeps it for five
 * minutes. `list` answers from the kept list while it is fresh and otherwise joins the request
 * under way or starts one.
 */
import type { ModelSelection, ZuvCalls } from '../../../../shared/localRuntime'
import { messageOf } from '../../../../shared/messageOf'

const CATALOG_TTL_MS = 5 * 60_000

export interface LocalModel extends ModelSelection {
  label: string
}

type Catalog = ZuvCalls['session/modelCatalog']['value']

export const selectionKey = ({ provider, model }: ModelSelection) => `${provider}/${model}`

/** Each model of each provider once, or else the runtime's own choice. */
function normalizeModelCatalog({ groups, default: own }: Catalog): LocalModel[] {
  // An entry `{ id: 'small' }` gets `small` as model and label; one whose model comes out empty is
  // dropped.
  const models = groups.flatMap(({ provider, models: offered = [] }) =>
    offered.flatMap(({ id, model = id, name, label = name }) =>
      model ? [{ provider, model, label: label || model }] : [],
    ),
  )
  // A `Map` keeps the last value for a key, hence the reversal: of A1, B, A2 with A1 and A2
  // sharing a key, the result is B, A1, so the first label wins but stands at the later place.
  const byKey = new Map(models.toReversed().map((model) => [selectionKey(model), model]))
  if (byKey.size > 0) return [...byKey.values()].toReversed()
  return own ? [{ ...own, label: own.model }] : []
}

/** The models of this machine. One request at a time; a failure counts as no models and is not kept. */
export function createModelCatalogCache(source: () => Promise<Catalog>) {
  let kept: { models: LocalModel[]; at: number } | undefined
  let loading: Promise<LocalModel[]> | undefined

  async function load(): Promise<LocalModel[]> {
    try {
      const models = normalizeModelCatalog(await source())
      kept = { models, at: Date.now() }
      return models
    } catch (error) {
      console.warn(`[zuvModelCatalog] 拉取模型目录失败：${messageOf(error)}`)
      kept = undefined
      return []
    } finally {
      loading = undefined
    }
  }

  return {
    list: async (): Promise<LocalModel[]> =>
      kept && Date.now() - kept.at < CATALOG_TTL_MS ? kept.models : (loading ??= load()),
    invalidate: () => void (kept = undefined),
  }
}

export type ModelCatalog = ReturnType<typeof createModelCatalogCache>
