import { realpath, stat } from 'node:fs/promises'
import path from 'node:path'
import { isWithin } from '../../../../files/isWithin'
import { pathOfAddress } from '../../../../shared/artifactPaths'
import { LocalFileError } from './localFileError'

export interface FilePlace {
  /** The session's workspace. */
  cwd: string
  /** As page and agents write it: "/workspace/a.md" and "a.md" are the same file. */
  requestPath: string
  /** Further folders that files may be read from. */
  extraRoots?: string[]
}

export interface FoundFile {
  realPath: string
  size: number
  /** Whether it lies in one of the further folders. */
  isExtra: boolean
}

const realPathOf = (given: string) => realpath(given).catch(() => undefined)

export const isInside = (roots: string[], target: string) =>
  roots.some((root) => isWithin(root, target))

export const withoutWorkspace = (requestPath: string) =>
  pathOfAddress(requestPath).replace(/^\/?workspace(\/|$)/, '')

/** The roots as links name them, and where they really are. */
export async function rootsOf({ cwd, extraRoots = [] }: Omit<FilePlace, 'requestPath'>) {
  const workspace = await realPathOf(cwd)
  if (!workspace) throw new LocalFileError('NOT_FOUND', '会话目录不存在')
  const extras = extraRoots.filter(Boolean)
  const found = await Promise.all(extras.map(realPathOf))
  const realExtras = found.filter((root) => root !== undefined)
  return {
    workspace,
    realExtras,
    real: [workspace, ...realExtras],
    literal: [workspace, ...[cwd, ...extras].map((root) => path.resolve(root))],
  }
}

/** Finds a regular file by where links lead; throws when it lies outside. */
export async function findFile(place: FilePlace): Promise<FoundFile> {
  const { workspace, realExtras, real, literal } = await rootsOf(place)
  const { requestPath } = place
  if (typeof requestPath !== 'string' || !requestPath || requestPath.includes('\0'))
    throw new LocalFileError('NOT_FOUND', '无效的文件路径')

  const target = path.resolve(workspace, withoutWorkspace(requestPath))
  const isNamedInside = isInside(literal, target)
  const realPath = isNamedInside ? await realPathOf(target) : undefined
  if (isNamedInside && !realPath) throw new LocalFileError('NOT_FOUND', '文件不存在')
  if (!realPath || !isInside(real, realPath))
    throw new LocalFileError('OUTSIDE_CWD', '越权路径：不在会话工作目录内')
  const stats = await stat(realPath)
  if (!stats.isFile()) throw new LocalFileError('NOT_FOUND', '目标不是普通文件')
  return { realPath, size: stats.size, isExtra: isInside(realExtras, realPath) }
}
