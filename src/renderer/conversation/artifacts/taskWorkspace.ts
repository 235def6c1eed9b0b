import { shallowRef } from 'vue'
import type { ShallowRef } from 'vue'
import { SANDBOX_WORKSPACE_DIR } from '../../../shared/artifactPaths'
import { isLocalTask } from '../../tasks/localTasks'
import { isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { parseSize } from './fileSize'
import { createWorkspaceListing } from './workspaceListing'
import type { ListedFile, WorkspaceListing } from './workspaceListing'

const LIST_DELAY_MS = 600
/** A sandbox that has only just woken can't be listed yet. */
const MOST_RETRIES = 15

function parseTime(time?: string): number | undefined {
  const ms = Date.parse(time ?? '')
  return Number.isFinite(ms) ? ms : undefined
}

/** Null when nobody can say which files there are. */
async function listFiles(taskId: string): Promise<WorkspaceListing | null> {
  if (isOfflineCacheTask(taskId)) return null
  const request = { dirPath: SANDBOX_WORKSPACE_DIR, sessionKey: taskId, throwOnNotReady: true }
  const listed = await window.api.sandbox.listSandboxFiles(request)
  const files = listed.map(({ path, size, modifiedTime }): ListedFile => ({
    path: path.replace(/^\/?workspace\//, ''),
    size: parseSize(size),
    mtime: parseTime(modifiedTime),
  }))
  const isLocal = isLocalTask(taskId)
  const clockAhead = isLocal ? 0 : await window.api.sandbox.getClockAhead(taskId)
  return createWorkspaceListing(files, isLocal, clockAhead)
}

/** What is known of the files in one task's workspace. */
interface TaskWorkspace {
  /** The newest listing; null until one could tell. */
  listing: Readonly<ShallowRef<WorkspaceListing | null>>
  /** Lists the files now. Null when nobody can say which there are. */
  list(): Promise<WorkspaceListing | null>
  /** After the last of several changes that follow each other. */
  listSoon(): void
}

function createTaskWorkspace(taskId: string): TaskWorkspace {
  const listing = shallowRef<WorkspaceListing | null>(null)
  let timer: ReturnType<typeof setTimeout> | undefined
  let begun = 0
  let newest = 0

  async function list(): Promise<WorkspaceListing | null> {
    const own = ++begun
    const found = await listFiles(taskId).catch((error: unknown) => {
      console.warn('[taskWorkspace] listing failed:', error)
      return null
    })
    if (isOfflineCacheTask(taskId)) listing.value = null
    // Another one is on its way: this one may have passed the place of a file that was written since.
    if (!found || own < newest || timer !== undefined) return found
    newest = own
    listing.value = found
    return found
  }

  function listIn(retries: number): void {
    clearTimeout(timer)
    timer = setTimeout(async () => {
      timer = undefined
      const found = await list()
      if (!found && !timer && retries > 0 && !isOfflineCacheTask(taskId)) listIn(retries - 1)
    }, LIST_DELAY_MS)
  }

  return { listing, list, listSoon: () => listIn(MOST_RETRIES) }
}

const workspaces = new Map<string, TaskWorkspace>()

/** All who show a task's files go by the same listing. */
export function workspaceOf(taskId: string): TaskWorkspace {
  const workspace = workspaces.get(taskId) ?? createTaskWorkspace(taskId)
  workspaces.set(taskId, workspace)
  return workspace
}
