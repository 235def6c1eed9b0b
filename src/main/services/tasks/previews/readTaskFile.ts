/*
 * Builds the answer that previews one file of a task: text as a string, media and binaries as
 * base64 data URLs, or an error message. readTaskFile resolves the path, stats it, and then
 * branches on the kind that the extension gives. An extension without a kind goes to otherPreview,
 * which judges the content from a sample and falls back to a binary answer. For media other than
 * images and for binaries, the size from stat decides before any content is read.
 */
import { open, readFile, stat } from 'node:fs/promises'
import path from 'node:path'
import type { TaskFilePreview } from '../../../../shared/hostServices'
import { OCTET_STREAM } from '../../../../shared/mediaTypes'
import { kindOf } from './fileKinds'
import { resolveTaskFile } from './taskFilePath'

const MB = 1024 * 1024
const MEDIA_MAX_BYTES = 50 * MB
const BINARY_MAX_BYTES = 100 * MB
/**
 * 524288 bytes; a file of unknown kind that has this size or more is not sampled and counts as
 * binary.
 */
const GUESSED_MAX_BYTES = MB / 2
const SAMPLE_BYTES = 4096
/**
 * In a full sample of 4096 bytes the bound is 12.288, so 12 NUL bytes still pass as text and 13 do
 * not.
 */
const MAX_NUL_SHARE = 0.003

export async function toDataUrl(file: string, mime: string): Promise<string> {
  return `data:${mime};base64,${await readFile(file, 'base64')}`
}

interface Facts {
  ext: string
  size: number
  name: string
}

/** The file itself comes along only when it is small enough and can be read. */
async function binaryPreview(file: string, mime: string, facts: Facts): Promise<TaskFilePreview> {
  // A failed read ends as undefined, so the answer still describes the file instead of rejecting.
  const dataUrl =
    facts.size > BINARY_MAX_BYTES ? undefined : await toDataUrl(file, mime).catch(() => undefined)
  return { type: 'binary', mime, ...facts, ...(dataUrl && { dataUrl }) }
}

async function looksLikeText(file: string, size: number): Promise<boolean> {
  if (size >= GUESSED_MAX_BYTES) return false
  const handle = await open(file)
  try {
    const { buffer, bytesRead } = await handle.read(Buffer.alloc(SAMPLE_BYTES))
    // The buffer starts filled with zeros, so counting past bytesRead would make a short file look
    // binary.
    const nuls = buffer.subarray(0, bytesRead).filter((byte) => byte === 0).length
    // An empty file is text; without the first test, 0 / 0 is NaN and the comparison would be
    // false.
    return bytesRead === 0 || nuls / bytesRead < MAX_NUL_SHARE
  } finally {
    await handle.close()
  }
}

async function otherPreview(file: string, { ext, size, name }: Facts): Promise<TaskFilePreview> {
  try {
    if (await looksLikeText(file, size))
      return { type: 'text', content: await readFile(file, 'utf8'), ext, size }
  } catch {
    // Then it is shown as what it is: a file.
  }
  const preview = await binaryPreview(file, OCTET_STREAM, { ext, size, name })
  // Without data the generic mime is dropped as well, leaving just the facts about the file.
  return preview.dataUrl ? preview : { type: 'binary', ext, size, name }
}

/** What the page shows of a file in a task's folder, in one answer. */
export async function readTaskFile(folder: string, filePath: string): Promise<TaskFilePreview> {
  const file = resolveTaskFile(folder, filePath)
  if (!file) return { error: '非法路径' }
  const found = await stat(file).catch(() => undefined)
  // A folder gets the same answer as a missing file.
  if (!found?.isFile()) return { error: '文件不存在' }
  const { size } = found
  const ext = path.extname(file).toLowerCase()
  const facts = { ext, size, name: path.basename(file) }
  const { kind, mime = '' } = kindOf(ext) ?? {}
  switch (kind) {
    case undefined:
      return otherPreview(file, facts)
    case 'text':
      return readFile(file, 'utf8').then(
        (content) => ({ type: 'text', content, ext, size }),
        () => ({ type: 'binary', size, name: facts.name, error: '无法以文本读取' }),
      )
    case 'binary': {
      const preview = await binaryPreview(file, mime, facts)
      const isTooLarge = size > BINARY_MAX_BYTES
      return isTooLarge ? { ...preview, error: '文件过大（>100MB），无法预览或下载' } : preview
    }
    default:
      return kind !== 'image' && size > MEDIA_MAX_BYTES
        ? { type: 'binary', size, error: '文件过大（>50MB），无法预览' }
        : { type: kind, mime, dataUrl: await toDataUrl(file, mime), size }
  }
}
