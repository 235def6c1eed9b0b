/*
 * Answers calls about work on the user's own machine. Capability and retry calls go straight to
 * the runtime module, and model listing goes through the local task dependencies. Calls with
 * nothing behind them end in one of two ways: some resolve to an empty or "not ok" value, others
 * reject, so a caller has to handle both.
 */
import { selectionKey } from '../localRuntime/local/modelCatalog'
import { getLocalDeps, isLocalRuntimeAvailable } from '../localRuntime/localTasks'
import { getZuvRuntimeCapability, retryLocalRuntime } from '../localRuntime/warmup'
import { removeCanvasLocalWorkspace } from '../tasks/workspaces/canvasWorkspace'

const LATER = '当前版本尚未包含此功能'

const unavailable = async (): Promise<never> => {
  throw new Error('本地运行时不可用')
}

/** What belongs to tasks on the user's own machine. */
export const localMethods = {
  getZuvRuntimeCapability,
  retryLocalRuntime,
  listLocalModels: async (force: unknown = false) => {
    if (typeof force !== 'boolean') throw new Error('模型刷新参数无效')
    // Checked before the dependencies are asked for, so without a runtime the caller sees an empty
    // list and no error.
    if (!isLocalRuntimeAvailable()) return []
    const models = await getLocalDeps().listModels(force)
    return models.map((model) => ({ ...model, selectionId: selectionKey(model) }))
  },
  listLocalModelServices: async () => [],
  lookupModelCapabilities: async () => ({}),
  removeLocalModel: unavailable,
  resetLocalProvider: unavailable,
  listCustomProviders: unavailable,
  saveCustomProvider: unavailable,
  removeCustomProvider: unavailable,
  discoverCustomModels: unavailable,
  retryCustomCredential: unavailable,
  probeCustomProvider: unavailable,
  removeCanvasLocalWorkspace,
  prepareLocalExpert: async (request: { slug?: string }) => ({
    ok: false,
    slug: String(request?.slug ?? '').trim(),
    code: 'package-missing',
    message: LATER,
    diagnostics: [],
  }),
}
