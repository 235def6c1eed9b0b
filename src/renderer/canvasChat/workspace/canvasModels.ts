import { computed, watch } from 'vue'
import { useToolbarStore } from '../../models/useToolbarStore'
import type { CanvasChatState } from './types'

/** Leaves the choice to the service. */
const CANVAS_DEFAULT_MODEL = 'auto'

/** A canvas uses the model that is chosen for tasks of its kind. */
export function createCanvasModels({ session, sessionTaskType, modelId }: CanvasChatState) {
  const models = useToolbarStore()
  const isLocal = () => sessionTaskType.value === 'local'
  const stopFollowing = watch(modelId, (id) => session.sandboxSetModel(id))
  return {
    stopFollowing,
    initialModel: computed(() => modelId() || CANVAS_DEFAULT_MODEL),
    modelGroups: computed(() =>
      isLocal() ? models.localModelGroups.value : models.modelGroups.value,
    ),
    handleModelChange(id: string): void {
      if (isLocal()) models.setLocalSelectedModel(id)
      else models.setSelectedModel(id || CANVAS_DEFAULT_MODEL)
    },
  }
}
