import { computed } from 'vue'
import { TASK_TYPE_LOCAL } from '../../../shared/taskType'
import type { TaskType } from '../../../shared/taskType'
import { useToolbarStore } from '../../models/useToolbarStore'
import { useSettingsStore } from '../../preferences/useSettingsStore'

/** The models for a kind of task, and the one that answers next. Either kind keeps its own choice. */
export function useModelChoice(taskType: () => TaskType) {
  const store = useToolbarStore()
  const settings = useSettingsStore()

  const isLocal = computed(() => taskType() === TASK_TYPE_LOCAL)
  const groups = computed(() => (isLocal.value ? store.localModelGroups : store.modelGroups).value)
  const options = computed(() => groups.value.flatMap(({ items }) => items))
  const chosenId = computed(() =>
    isLocal.value ? store.localSelectedModel.value : settings.model || 'auto',
  )
  const chosen = computed(() => options.value.find(({ id }) => id === chosenId.value))

  return {
    isLocal,
    groups,
    options,
    chosenId,
    chosen,
    /** The cloud finds a model by itself. */
    isReady: computed(() => !isLocal.value || chosen.value !== undefined),
    choose: (id: string) =>
      isLocal.value ? store.setLocalSelectedModel(id) : store.setSelectedModel(id),
  }
}
