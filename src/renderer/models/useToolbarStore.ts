import { TASK_TYPE_LOCAL } from '../../shared/taskType'
import { createCloudModels } from './cloudModels'
import { createLocalModels } from './localModels'

const cloud = createCloudModels()
const local = createLocalModels()
let isSubscribed = false

function subscribe(): void {
  if (isSubscribed || !window.api?.events) return
  isSubscribed = true
  const { events } = window.api
  events.on('sandbox:models', ({ models }) => void cloud.applyAnnounced(models))
  events.on('sandbox:localModelsChanged', () => void local.loadLocalModels(true))
  events.on('sandbox:runtimeCapability', (record) => record && local.followCapability(record))
}

function loadModels(taskType = 'cloud', force = false): Promise<void> {
  subscribe()
  return taskType === TASK_TYPE_LOCAL ? local.loadLocalModels(force) : cloud.load(force)
}

/** For a sign-out or a cleared sandbox: nothing that was loaded or chosen in the cloud stays. */
function resetModelCache(): void {
  cloud.reset()
  local.reset()
}

const store = {
  modelGroups: cloud.modelGroups,
  selectedModel: cloud.selectedModel,
  setSelectedModel: cloud.setSelectedModel,
  ...local.state,
  setLocalSelectedModel: local.setLocalSelectedModel,
  loadLocalModels: local.loadLocalModels,
  loadModels,
  resetModelCache,
}

/** The models that the composer offers: one state for the whole page. */
export const useToolbarStore = () => store
