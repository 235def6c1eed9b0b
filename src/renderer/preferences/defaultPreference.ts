/*
 * Keeps one default model for local tasks and one shared by all other task types, each under its
 * own storage key.
 */
import { TASK_TYPE_LOCAL } from '../../shared/taskType'
import type { TaskType } from '../../shared/taskType'
import { pageStore } from '../classic/storage/pageStore'

const modelKey = (taskType: string) =>
  taskType === TASK_TYPE_LOCAL ? 'default_model_local' : 'default_model_cloud'

/** What a new task starts with. */
export const defaultPreference = {
  getDefaultTaskType: (): TaskType => TASK_TYPE_LOCAL,
  getModel: (taskType: string): string => pageStore.read(modelKey(taskType)) ?? '',
  setModel(taskType: string, model: string): void {
    // Storage throws when its quota is full, for instance; the choice is then lost, but the caller
    // goes on.
    try {
      localStorage.setItem(modelKey(taskType), model)
    } catch (error) {
      console.warn('[Settings] 保存默认模型失败:', error)
    }
  },
}
