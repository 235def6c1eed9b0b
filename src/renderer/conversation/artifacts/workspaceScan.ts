import {
  fileNameOf,
  isCoveredByListing,
  normalizeArtifactPath,
  SANDBOX_WORKSPACE_DIR,
} from '../../../shared/artifactPaths'
import { parseSize } from './fileSize'
import { isLocalTask } from '../../tasks/localTasks'
import { isOfflineCacheTask } from '../../tasks/offlineCacheState'
import { isSandboxDataLinkReady } from './sandboxDataLink'

const CACHE_TTL_MS = 30_000

/** One listing of a task's workspace, by normalised path. */
export interface WorkspaceScan {
  /** Bytes, where they are known. */
  sizes: Map<string, number>
  /** Null when nothing can be said about which files there are. */
  paths: Set<string> | null
}

/** Listings of tasks on this machine, which enter more folders. */
const localListings = new WeakSet<ReadonlySet<string>>()

const sharedScans = new Map<string, { at: number; promise: Promise<WorkspaceScan> }>()

export const cacheKeyOf = (sessionKey?: string): string => sessionKey || '__default__'

const unknownWorkspace = (): WorkspaceScan => ({ sizes: new Map(), paths: null })

export async function fetchScan(sessionKey = ''): Promise<WorkspaceScan> {
  if (isOfflineCacheTask(sessionKey)) return unknownWorkspace()
  try {
    const files = await window.api.sandbox.listSandboxFiles({
      dirPath: SANDBOX_WORKSPACE_DIR,
      sessionKey,
    })
    const sizes = new Map<string, number>()
    const paths = new Set<string>()
    for (const { path, size } of files) {
      const key = normalizeArtifactPath(path)
      if (!key) continue
      paths.add(key)
      const bytes = parseSize(size)
      if (bytes !== undefined) sizes.set(key, bytes)
    }
    if (isLocalTask(sessionKey)) localListings.add(paths)
    const isTrusted = paths.size > 0 || (await isSandboxDataLinkReady(sessionKey))
    return { sizes, paths: isTrusted ? paths : null }
  } catch (error) {
    console.warn('[workspaceFileSize] 扫盘失败，产物卡片不展示体积', error)
    return unknownWorkspace()
  }
}

export function shareScan(sessionKey: string | undefined, promise: Promise<WorkspaceScan>): void {
  sharedScans.set(cacheKeyOf(sessionKey), { at: Date.now(), promise })
}

/** All who ask within half a minute share one listing. */
export function getWorkspaceScan(sessionKey?: string): Promise<WorkspaceScan> {
  const shared = sharedScans.get(cacheKeyOf(sessionKey))
  if (shared && Date.now() - shared.at < CACHE_TTL_MS) return shared.promise
  const promise = fetchScan(sessionKey)
  shareScan(sessionKey, promise)
  return promise
}

export function invalidateWorkspaceFileSizes(sessionKey?: string): void {
  sharedScans.delete(cacheKeyOf(sessionKey))
}

const namesByListing = new WeakMap<ReadonlySet<string>, Set<string>>()

/** The names of a listing's files, read once however many files are looked for in it. */
function namesIn(paths: ReadonlySet<string>): Set<string> {
  const names = namesByListing.get(paths) ?? new Set([...paths].map(fileNameOf))
  namesByListing.set(paths, names)
  return names
}

/** False only for a file that the listing would have named. A bare name stands for it in any folder. */
export function hasWorkspaceFile(paths: ReadonlySet<string>, path: string): boolean {
  const key = normalizeArtifactPath(path)
  if (!key || paths.has(key)) return true
  if (!isCoveredByListing(key, paths.size, localListings.has(paths))) return true
  return key.includes('/') ? paths.has(fileNameOf(key)) : namesIn(paths).has(key)
}
