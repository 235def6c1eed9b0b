import type { PrepareExpertRequest } from '../../shared/hostServices'
import { prepareExpertPackage } from '../services/experts/packages/prepareExpert'
import { homeFolders } from '../services/home/homeFolders'
import { selectionKey } from '../services/localRuntime/local/modelCatalog'
import { getLocalDeps, isLocalRuntimeAvailable } from '../services/localRuntime/localTasks'
import { getZuvRuntimeCapability, retryLocalRuntime } from '../services/localRuntime/warmup'
import { offeredModels } from '../services/models/localModelServices'
import { modelMethods } from '../services/models/modelMethods'
import { removeCanvasLocalWorkspace } from '../services/tasks/workspaces/canvasWorkspace'

/** What belongs to tasks on the user's own machine. */
export const localMethods = {
  ...modelMethods,
  getZuvRuntimeCapability,
  retryLocalRuntime,
  listLocalModels: async (force: unknown = false) => {
    if (typeof force !== 'boolean') throw new Error('模型刷新参数无效')
    if (!isLocalRuntimeAvailable()) return []
    const models = await getLocalDeps().listModels(force)
    // When the services can't be read, all models are offered.
    const services = await modelMethods.listLocalModelServices().catch(() => [])
    return offeredModels(models, services).map((model) => ({
      ...model,
      selectionId: selectionKey(model),
    }))
  },
  removeCanvasLocalWorkspace,
  prepareLocalExpert: (request: PrepareExpertRequest) =>
    prepareExpertPackage(homeFolders.appData(), request),
}
