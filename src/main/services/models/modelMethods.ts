import type { ModelServices } from '../../../shared/hostServices'
import { sendPushEvent } from '../ipc/push'
import { getLocalDeps, isLocalRuntimeAvailable } from '../localRuntime/localTasks'
import { getMainWindow } from '../sandbox/serviceConfig'
import { createCustomModelSettings } from './customModelSettings'
import { getCustomModelVault } from './keyVault'
import { listLocalModelServices, removeLocalModel, resetLocalProvider } from './localModelServices'
import { createModelCapabilities } from './modelCapabilities'
import { getModelNetwork } from './modelNetwork'

async function getRuntime() {
  if (!isLocalRuntimeAvailable()) throw new Error('本地运行时不可用')
  return getLocalDeps().getRuntime()
}

/** The page reads the models anew. */
function announceChange(): void {
  getLocalDeps().invalidateModels()
  sendPushEvent(getMainWindow(), 'sandbox:localModelsChanged', {})
}

let settings: ReturnType<typeof createCustomModelSettings> | undefined

const customModels = () =>
  (settings ??= createCustomModelSettings({
    getRuntime,
    vault: getCustomModelVault(),
    network: getModelNetwork(),
    invalidate: announceChange,
  }))

const capabilities = createModelCapabilities({ getRuntime })

/** The page's requests about the model services of tasks on this machine. */
export const modelMethods: ModelServices = {
  listCustomProviders: async () => customModels().list(),
  saveCustomProvider: async (request) => customModels().save(request),
  removeCustomProvider: async (request) => customModels().remove(request),
  discoverCustomModels: async (request) => customModels().discover(request),
  retryCustomCredential: async (request) => customModels().retryCredential(request),
  probeCustomProvider: async (request) => customModels().probe(request),
  lookupModelCapabilities: async ({ ids }) =>
    isLocalRuntimeAvailable() ? capabilities.lookup(ids) : {},

  listLocalModelServices: async () =>
    isLocalRuntimeAvailable() ? listLocalModelServices(await getRuntime()) : [],
  async removeLocalModel(request) {
    const outcome = await removeLocalModel(await getRuntime(), request)
    announceChange()
    return outcome
  },
  async resetLocalProvider(request) {
    const outcome = await resetLocalProvider(await getRuntime(), request)
    announceChange()
    return outcome
  },
}
