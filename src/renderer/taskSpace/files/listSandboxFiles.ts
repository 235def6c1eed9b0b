import { SANDBOX_WORKSPACE_DIR } from '../../../shared/artifactPaths'
import { parseSize } from '../../conversation/artifacts/fileSize'
import { isLocalTask } from '../../tasks/localTasks'
import { createWorkspaceListing } from './workspaceListing'
import type { TaskFileEntry } from './workspaceListing'

function parseTime(time?: string): number | undefined {
  const ms = Date.parse(time ?? '')
  return Number.isFinite(ms) ? ms : undefined
}

/** Every file of a task's workspace. Empty also while the sandbox can't be reached. */
export async function listSandboxFiles(taskId: string): Promise<TaskFileEntry[]> {
  const request = { dirPath: SANDBOX_WORKSPACE_DIR, sessionKey: taskId }
  const files = await window.api.sandbox.listSandboxFiles(request)
  return files.map(({ path, size, modifiedTime }) => ({
    path: path.replace(/^\//, ''),
    size: parseSize(size),
    mtime: parseTime(modifiedTime),
  }))
}

/** Whether a file of this name is there; null when nobody can tell. */
export async function checkSandboxFileExists(
  path: string,
  taskId: string,
): Promise<boolean | null> {
  const files = await listSandboxFiles(taskId)
  if (files.length === 0) return null
  return createWorkspaceListing(files, isLocalTask(taskId)).exists(path)
}
