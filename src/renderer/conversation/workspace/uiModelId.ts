import type { TaskType } from '../../../shared/taskType'
import { useToolbarStore } from '../../models/useToolbarStore'
import { useSettingsStore } from '../../preferences/useSettingsStore'

const NO_CHOICE = 'auto'

/** The model that the user chose for such tasks; empty leaves the choice to the agent. */
export function uiModelId(taskType: TaskType): string {
  if (taskType === 'local') return useToolbarStore().localSelectedModel.value.trim()
  const model = useSettingsStore().model.trim()
  return model === NO_CHOICE ? '' : model
}
