/*
 * Opens a file that `guardFilePath` has accepted, then checks that the handle still belongs to the
 * file at that path. The path is judged first, the handle second, because the file can be swapped
 * between the two steps. The caller gets the handle together with the size measured on it, not the
 * one found earlier.
 */
import { open, realpath, stat } from 'node:fs/promises'
import type { FileHandle } from 'node:fs/promises'
import { LOCAL_FILE_MAX_BYTES } from '../../../../shared/previewableMedia'
import { isInside, rootsOf } from './findFile'
import { guardFilePath, OPEN_FLAGS } from './guardFile'
import type { GuardOptions } from './guardFile'
import { LocalFileError } from './localFileError'

const ATTACHMENT_MAX_BYTES = 512 * 1024 * 1024

export interface OpenedFile {
  /** The caller's to close. */
  handle: FileHandle
  mediaType: string
  size: number
}

function checkSize(size: number, limit: number): void {
  if (size > limit) throw new LocalFileError('TOO_LARGE', `文件过大（${size} > ${limit}）`)
}

/** The agent may have put another file or a link there since the path was judged. */
async function checkUnchanged(handle: FileHandle, file: string, options: GuardOptions) {
  const { real } = await rootsOf(options)
  const now = await realpath(file)
  if (!isInside(real, now))
    throw new LocalFileError('OUTSIDE_CWD', '打开后路径越权（疑似 symlink 替换）')
  // As plain numbers, large inode numbers could be rounded and two different files seem the same,
  // hence `bigint`.
  const [opened, named] = await Promise.all([
    handle.stat({ bigint: true }),
    stat(now, { bigint: true }),
  ])
  if (!opened.isFile() || opened.ino !== named.ino || opened.dev !== named.dev)
    throw new LocalFileError('OUTSIDE_CWD', '打开后文件已被替换')
  return Number(opened.size)
}

export async function readGuardedFile(options: GuardOptions): Promise<OpenedFile> {
  const { realPath, mediaType, size: found, isExtra } = await guardFilePath(options)
  const limit = isExtra ? ATTACHMENT_MAX_BYTES : LOCAL_FILE_MAX_BYTES
  checkSize(found, limit)
  const handle = await open(realPath, OPEN_FLAGS)
  try {
    const size = await checkUnchanged(handle, realPath, options)
    // Checked again because the file may have grown since it was found.
    checkSize(size, limit)
    return { handle, mediaType, size }
  } catch (error) {
    // A failure to close is dropped so that the first error reaches the caller.
    await handle.close().catch(() => {})
    throw error
  }
}
