import { constants } from 'node:fs'
import { open } from 'node:fs/promises'
import path from 'node:path'
import { isDiffableChangeFile } from '../../../../shared/artifactPaths'
import {
  detectImageMediaTypeBySignature,
  IMAGE_SIGNATURE_BYTES,
} from '../../../../shared/imageSignature'
import { OCTET_STREAM } from '../../../../shared/mediaTypes'
import { PREVIEWABLE_EXT_MIME } from '../../../../shared/previewableMedia'
import { findFile } from './findFile'
import type { FilePlace, FoundFile } from './findFile'
import { LocalFileError } from './localFileError'

export interface GuardOptions extends FilePlace {
  /** Takes files such as "Makefile" and "a.csv" as plain text. */
  allowTextPreview?: boolean
  /** Takes archives and the like, which can only be saved. */
  allowBinary?: boolean
}

interface GuardedFile extends FoundFile {
  mediaType: string
}

/** The last link isn't followed, where the system can refuse that. */
export const OPEN_FLAGS = constants.O_RDONLY | (constants.O_NOFOLLOW ?? 0)

const ALLOWED_MEDIA_TYPES = new Set(Object.values(PREVIEWABLE_EXT_MIME))

const DOWNLOADABLE_BINARY_EXTENSIONS = new Set(
  'zip tar gz tgz 7z rar pdf pptx docx xlsx epub key sketch psd ai fig'
    .split(' ')
    .map((extension) => `.${extension}`),
)

async function sniffImageMediaType(file: string): Promise<string | undefined> {
  const handle = await open(file, OPEN_FLAGS).catch(() => undefined)
  try {
    const start = await handle?.read(Buffer.alloc(IMAGE_SIGNATURE_BYTES))
    return start && detectImageMediaTypeBySignature(start.buffer.subarray(0, start.bytesRead))
  } catch {
    return undefined
  } finally {
    await handle?.close()
  }
}

/** Finds a file that the page may show, by where it lies and what it is. */
export async function guardFilePath(options: GuardOptions): Promise<GuardedFile> {
  const file = await findFile(options)
  const extension = path.extname(file.realPath).toLowerCase()
  const isText = options.allowTextPreview && isDiffableChangeFile(path.basename(file.realPath))
  const mediaType =
    PREVIEWABLE_EXT_MIME[extension] ??
    (isText ? 'text/plain' : undefined) ??
    (await sniffImageMediaType(file.realPath)) ??
    OCTET_STREAM
  const isDownload =
    options.allowBinary &&
    mediaType === OCTET_STREAM &&
    DOWNLOADABLE_BINARY_EXTENSIONS.has(extension)
  if (!isDownload && !ALLOWED_MEDIA_TYPES.has(mediaType))
    throw new LocalFileError('MIME_NOT_ALLOWED', `不允许的文件类型：${mediaType}`)
  return { ...file, mediaType }
}
