import {
  fileNameOf,
  isDiffableChangeFile,
  normalizeArtifactPath,
} from '../../../shared/artifactPaths'
import { mediaTypeOf } from '../../../shared/mediaTypes'
import { wait } from '../../../shared/wait'
import { isLocalTask } from '../../tasks/localTasks'
import type { TaskFileResult } from '../previews'
import { getExtFromPath, isAudioExt, isImageExt, isVideoExt } from '../previews/fileKinds'

const NOT_FOUND = '文件不存在或已被删除'
const GONE_FOR_GOOD = `${NOT_FOUND}（沙箱环境可能已重建，历史文件不在当前沙箱中，可尝试重新生成）`
const FILE_NOT_FOUND_RETRY_DELAY_MS = 800

/** Where a file can be read. Null means that it isn't there. */
interface FileSource {
  text(): Promise<string | null>
  binary(): Promise<{ base64: string; size: number } | null>
}

const sandbox = (path: string, taskId: string): FileSource => ({
  text: () => window.api.sandbox.readFileContent(path, taskId || undefined),
  binary: () => window.api.sandbox.readFileBinary(path, taskId || undefined),
})

/** Copies of what earlier turns made. */
const chatCache = (path: string, taskId: string): FileSource => ({
  text: () => window.api.chatCache.readArtifactText(taskId, normalizeArtifactPath(path)),
  binary: () => window.api.chatCache.readArtifactBinary(taskId, normalizeArtifactPath(path)),
})

function typeOf(ext: string): TaskFileResult['type'] {
  if (isImageExt(ext)) return 'image'
  if (isVideoExt(ext)) return 'video'
  if (isAudioExt(ext)) return 'audio'
  return ext === 'pdf' ? 'pdf' : 'binary'
}

async function readFrom(source: FileSource, path: string): Promise<TaskFileResult | null> {
  const ext = getExtFromPath(path)
  if (isDiffableChangeFile(path)) {
    const content = await source.text()
    return content === null ? null : { type: 'text', content, ext, size: content.length }
  }
  const file = await source.binary()
  if (!file) return null
  const mime = mediaTypeOf(ext)
  const dataUrl = `data:${mime};base64,${file.base64}`
  return { type: typeOf(ext), dataUrl, mime, ext, size: file.size, name: fileNameOf(path) }
}

const readFromSandbox = (path: string, taskId: string): Promise<TaskFileResult> =>
  readFrom(sandbox(path, taskId), path).then(
    (result) => result ?? { type: 'binary', error: NOT_FOUND },
    (error: Error) => ({ type: 'binary', error: error.message || '读取文件失败' }),
  )

/** When the copy was made that is kept of a file; null when there is none. */
export const findCopy = async (path: string, taskId: string): Promise<number | null> =>
  taskId
    ? window.api.chatCache.getArtifactTime(taskId, normalizeArtifactPath(path)).catch(() => null)
    : null

async function readFromLocalCache(path: string, taskId: string): Promise<TaskFileResult | null> {
  const copiedAt = await findCopy(path, taskId)
  if (copiedAt === null) return null
  const copy = await readFrom(chatCache(path, taskId), path).catch(() => null)
  return copy && { ...copy, copiedAt }
}

const isFileNotFound = ({ error }: TaskFileResult) => error?.includes(NOT_FOUND) ?? false

/**
 * Reads a workspace file whole. Never rejects: a failure is a result with a message to show. For a file
 * that is gone or can't be reached stands its copy, and says so.
 */
export async function readSandboxFile(path: string, taskId: string): Promise<TaskFileResult> {
  let result = await readFromSandbox(path, taskId)
  if (isFileNotFound(result) && !isLocalTask(taskId)) {
    // A file that was only just written may not be there yet.
    await wait(FILE_NOT_FOUND_RETRY_DELAY_MS)
    result = await readFromSandbox(path, taskId)
  }
  if (!result.error) return result
  const copy = await readFromLocalCache(path, taskId)
  if (copy) return copy
  const isGone = isFileNotFound(result) && !isLocalTask(taskId)
  return isGone ? { ...result, error: GONE_FOR_GOOD } : result
}
