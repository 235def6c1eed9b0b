/*
 * Deletes the working folder of a task and measures how much disk space the attachments of the
 * tasks take. Cleanup hands the derived paths to removeWorkspace, with the task id as the only
 * session key. The usage report walks the tasks root, one folder per task, and tolerates folders
 * and files that disappear while it reads.
 */
import type { Dirent } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import path from 'node:path'
import type {
  AttachmentUsage,
  TaskWorkspaceService,
  WorkspaceRemoveResult,
} from '../../../../shared/hostServices'
import { getShell } from '../../../../shell'
import { hostLog } from '../../log/hostLog'
import { resolveTasksRoot, resolveTaskWorkspace } from '../sessionWorkspace'
import { kept, removeWorkspace } from './removeWorkspace'

async function cleanupTaskWorkspace(taskId: string): Promise<WorkspaceRemoveResult> {
  const { userData } = getShell().paths
  // The paths are worked out inside the try too, so an error thrown there also ends as a kept
  // result and cleanup still logs it.
  try {
    return await removeWorkspace({
      root: resolveTasksRoot(userData),
      target: resolveTaskWorkspace(userData, taskId),
      sessionKeys: [taskId],
      missing: '任务工作区不存在',
    })
  } catch (error) {
    return kept((error as Error).message)
  }
}

/**
 * An unreadable or absent folder gives undefined, an empty one an empty array. usageOf needs the
 * difference: without an attachments folder a task is left out, with an empty one it counts as 0
 * files and 0 bytes.
 */
const entriesOf = (folder: string): Promise<Dirent[] | undefined> =>
  readdir(folder, { withFileTypes: true }).catch(() => undefined)

async function usageOf(root: string, taskId: string): Promise<AttachmentUsage | undefined> {
  const folder = path.join(root, taskId, 'attachments')
  const entries = await entriesOf(folder)
  if (!entries) return undefined
  // Looks at direct children only; subfolders and symbolic links do not count as files here.
  const files = entries.filter((entry) => entry.isFile())
  const stats = await Promise.all(
    files.map(({ name }) => stat(path.join(folder, name)).catch(() => undefined)),
  )
  // A file that went between listing and stat is missing from the count and from the sum alike.
  const found = stats.filter((one) => one !== undefined)
  return { taskId, files: found.length, bytes: found.reduce((sum, { size }) => sum + size, 0) }
}

export const taskWorkspaceService = {
  async cleanup(request) {
    const taskId = String(request?.taskId ?? '')
    const result = await cleanupTaskWorkspace(taskId)
    hostLog.info(`[taskWorkspace] cleanup task=${taskId}`, result)
    return result
  },

  async attachmentUsage() {
    const root = resolveTasksRoot(getShell().paths.userData)
    const folders = (await entriesOf(root))?.filter((entry) => entry.isDirectory()) ?? []
    const usage = await Promise.all(folders.map(({ name }) => usageOf(root, name)))
    // Largest first: tasks with 10, 300 and 20 bytes come back as 300, 20, 10.
    return usage.filter((one) => one !== undefined).sort((a, b) => b.bytes - a.bytes)
  },
} satisfies TaskWorkspaceService
