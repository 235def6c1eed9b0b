/*
 * Walks a sandbox folder tree through listDir and returns its files, as bare paths or with size
 * and time. collect hands listNearestFirst a visit function that splits each folder into files to
 * report and folders to enter. The bare listing has no cap on files; the one with details stops at
 * a maximum and logs the walk.
 */
import { listNearestFirst } from '../../../../files/listNearestFirst'
import type { FolderContent } from '../../../../files/listNearestFirst'
import {
  CLOUD_LISTING_MAX_FILES,
  CLOUD_UNLISTED_FOLDERS,
  LISTING_MAX_DEPTH,
  withoutEnvironment,
} from '../../../../shared/artifactPaths'
import type { SandboxFileMeta } from '../../../../shared/hostServices'
import { hostLog } from '../../log/hostLog'
import { listDir } from './listDir'
import type { SandboxDirEntry } from './listDir'

const isFolder = (entry: SandboxDirEntry) => entry.type === 'FILE_TYPE_DIRECTORY'

/**
 * Links are not entered, since they could lead in circles or out of the tree; they are known by a
 * target or by permissions that start with "L".
 */
const isEntered = (entry: SandboxDirEntry) =>
  !entry.symlinkTarget &&
  !entry.permissions?.startsWith('L') &&
  !CLOUD_UNLISTED_FOLDERS.has(entry.name)

interface Walk {
  link: string
  token: string
  maxDepth: number
  maxFiles: number
}

/** The nearest first, and one folder at a time, so that a listing never floods the sandbox. */
async function collect(walk: Walk, root: string): Promise<SandboxFileMeta[]> {
  // Belongs to a single walk, so the next listing reads every folder afresh.
  const read = new Set<string>()

  async function visit(folder: string): Promise<FolderContent<string, SandboxFileMeta>> {
    // A folder met a second time counts as empty, which keeps its files from being listed twice.
    const isNew = !read.has(folder)
    read.add(folder)
    const entries = isNew ? withoutEnvironment(await listDir(walk.link, folder, walk.token)) : []
    // Without a path of its own, "a.txt" in "/workspace/" becomes "/workspace/a.txt"; dropping the
    // slash also makes the root folder give "/a.txt".
    const pathOf = ({ path, name }: SandboxDirEntry) =>
      path || `${folder.replace(/\/$/, '')}/${name}`
    return {
      files: entries
        .filter((entry) => !isFolder(entry))
        .map((entry) => ({
          path: pathOf(entry),
          modifiedTime: entry.modifiedTime,
          size: entry.size,
        })),
      folders: entries.filter((entry) => isFolder(entry) && isEntered(entry)).map(pathOf),
    }
  }
  // Entries without a path take theirs from the folder, so the start has to be absolute.
  const top = root.startsWith('/') ? root : `/${root}`
  return listNearestFirst(top, { levels: walk.maxDepth, limit: walk.maxFiles }, visit)
}

async function getSandboxFileList(
  link: string,
  folder = '/workspace',
  token = '',
  maxDepth = 3,
): Promise<string[]> {
  const files = await collect({ link, token, maxDepth, maxFiles: Infinity }, folder)
  return files.map((file) => file.path)
}

export const listSandboxFiles = (link: string, folder?: string, token?: string) =>
  getSandboxFileList(link, folder, token)

async function getSandboxFileListWithMeta(
  link: string,
  folder = '/workspace',
  token = '',
  maxDepth = 8,
): Promise<SandboxFileMeta[]> {
  const started = Date.now()
  const took = () => `${Date.now() - started}ms`
  hostLog.info(`[sandbox-data] ListDir ${new URL(link).host} ${folder} depth=${maxDepth}`)
  try {
    const maxFiles = CLOUD_LISTING_MAX_FILES
    const files = await collect({ link, token, maxDepth, maxFiles }, folder)
    hostLog.info(`[sandbox-data] ${files.length} files in ${took()}`)
    // A tree with exactly this many files gives the warning too, hence "may be".
    if (files.length >= maxFiles)
      hostLog.warn(`[sandbox-data] scan reached its cap of ${maxFiles}, the list may be incomplete`)
    return files
  } catch (error) {
    // Logged with the time taken and thrown on, so the caller still sees the original error.
    hostLog.warn(`[sandbox-data] ${folder} failed after ${took()}:`, error)
    throw error
  }
}

/**
 * An omitted depth becomes LISTING_MAX_DEPTH here, so the default of 8 above is not used on this
 * way in.
 */
export const listSandboxFilesWithMeta = (
  link: string,
  folder?: string,
  token?: string,
  maxDepth = LISTING_MAX_DEPTH,
) => getSandboxFileListWithMeta(link, folder, token, maxDepth)
