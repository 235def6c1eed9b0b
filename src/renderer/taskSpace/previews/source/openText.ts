import { createTextDecoder } from '../../../../shared/text/decodeText'
import { isOfflineCacheTask } from '../../../tasks/offlineCacheState'
import { buildSandboxFileUrl } from '../addresses'
import { noteCopy } from '../frame/header'
import { isStale, panel } from '../panel'
import type { PreviewState, TaskFileResult } from '../types'
import { createLineBreaker } from './createLineBreaker'

/** Up to here a text comes whole through the bridge, which also waits for it and knows the cache. */
const SMALL_TEXT = 256 * 1024
/** Decoding much more at once takes far longer than in parts. */
const PART_BYTES = 16 * 1024

/** The answer of the media address, if that has the file. */
export async function fetchFile(state: PreviewState, path: string): Promise<Response | undefined> {
  if (isOfflineCacheTask(state.taskId)) return undefined
  try {
    const response = await fetch(buildSandboxFileUrl(state.taskId, path), { cache: 'no-store' })
    return response.ok && response.body ? response : undefined
  } catch {
    return undefined
  }
}

/** Rejects with the message to show. */
export async function readWhole(state: PreviewState, path: string): Promise<TaskFileResult> {
  const result = await panel().readSandboxFile(path, state.taskId)
  if (result?.error || !result) throw new Error(result?.error || '读取文件失败')
  if (result.copiedAt && !isStale(state, path)) noteCopy(state, result.copiedAt)
  return result
}

const NO_TEXT = '该文件的内容不是文本，可用对应程序打开'
const CHECKED_LENGTH = 1_000
/** Beside those by which a terminal makes lines, colours and bold letters. */
// eslint-disable-next-line no-control-regex
const STRANGE_RE = /[^\P{Cc}\s\x07\b\x0e\x0f\x1b]|\ufffd/gu

/** Films are named ".ts", and programs ".log": a text has hardly a sign that can't be read. */
function checkText(start: string): string {
  const checked = start.slice(0, CHECKED_LENGTH)
  if ((checked.match(STRANGE_RE)?.length ?? 0) > checked.length / 20) throw new Error(NO_TEXT)
  return start
}

async function* readParts(state: PreviewState, path: string): AsyncGenerator<string> {
  const size = panel().lookupListedFile(state, path)?.size ?? Infinity
  const response = size > SMALL_TEXT ? await fetchFile(state, path) : undefined
  const breakLines = createLineBreaker()
  if (!response) return yield breakLines((await readWhole(state, path)).content ?? '')
  const reader = response.body!.getReader()
  const decode = createTextDecoder()
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read())
      for (let start = 0; start < next.value.length; start += PART_BYTES)
        yield breakLines(decode(next.value.subarray(start, start + PART_BYTES)))
  } finally {
    void reader.cancel().catch(() => {})
  }
}

/** A text as it comes in, so that a large one shows its first lines at once. Rejects with the message to show. */
export async function* openText(state: PreviewState, path: string): AsyncGenerator<string> {
  let isFirst = true
  for await (const part of readParts(state, path)) {
    yield isFirst ? checkText(part) : part
    isFirst = false
  }
}

export async function readText(state: PreviewState, path: string): Promise<string> {
  let text = ''
  for await (const part of openText(state, path)) text += part
  return text
}
