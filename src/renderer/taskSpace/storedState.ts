// What the panel remembers of each task, also after a restart.
import { pageStore } from '../classic/storage/pageStore'

const openKey = (taskId: string) => `qf_task_space_open:${taskId}`
const previewKey = (taskId: string) => `qf_task_space_preview:${taskId}`

export const readOpenFlag = (taskId: string): boolean => pageStore.read(openKey(taskId)) === '1'

/**
 * Closed is stored as no entry at all, so a task that never had a panel reads the same as a closed
 * one.
 */
export function writeOpenFlag(taskId: string, isOpen: boolean): void {
  if (isOpen) pageStore.write(openKey(taskId), '1')
  else pageStore.remove(openKey(taskId))
}

/**
 * An empty path counts as none, here as in `writePreviewPath`, which removes the entry for it.
 */
export const readPreviewPath = (taskId: string): string | null =>
  pageStore.read(previewKey(taskId)) || null

export function writePreviewPath(taskId: string, path: string | null): void {
  if (path) pageStore.write(previewKey(taskId), path)
  else pageStore.remove(previewKey(taskId))
}
