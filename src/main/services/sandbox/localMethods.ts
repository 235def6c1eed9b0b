import { getZuvRuntimeCapability, LOCAL_RUNTIME_MISSING, retryLocalRuntime } from './localRuntime'

const unavailable = async (): Promise<never> => {
  throw new Error('本地运行时不可用')
}

/** What belongs to tasks on the user's own machine, as long as no runtime for them is there. */
export const localMethods = {
  getZuvRuntimeCapability,
  retryLocalRuntime,
  listLocalModels: async (force: unknown = false) => {
    if (typeof force !== 'boolean') throw new Error('模型刷新参数无效')
    return []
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
  removeCanvasLocalWorkspace: async () => ({ removed: false, reason: LOCAL_RUNTIME_MISSING }),
  prepareLocalExpert: async (request: { slug?: string }) => ({
    ok: false,
    slug: String(request?.slug ?? '').trim(),
    code: 'package-missing',
    message: LOCAL_RUNTIME_MISSING,
    diagnostics: [],
  }),
}
