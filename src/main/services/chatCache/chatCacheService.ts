import { rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { isRecord, readKept } from '../../../files/readKept'
import { writeWhole } from '../../../files/writeWhole'
import { writeLarge } from '../../../files/writeLarge'
import { toCacheRelPath } from '../../../shared/artifactPaths'
import type {
  CanvasMetaCache,
  ChatCacheService,
  ChatHistoryCache,
} from '../../../shared/hostServices'
import { decodeText } from '../../../shared/text/decodeText'
import { getCurrentUserId } from '../auth/signedIn'
import { getChatCacheRoot, ownTaskDir, resolveArtifactTarget } from './cachePaths'
import { taskLists } from './taskLists'
import { unsentMessages } from './unsentMessages'

const HISTORY_FILENAME = 'history.json'
const CANVAS_META_FILENAME = 'canvas-meta.json'
const CACHE_VERSION = 1

/** The page treats a failure as an absent cache. */
function orElse<T, F>(fallback: F, work: () => T): T | F {
  try {
    return work()
  } catch {
    return fallback
  }
}

const artifact = (taskId: string, relPath: string) =>
  resolveArtifactTarget(getChatCacheRoot(), getCurrentUserId(), taskId, relPath)

function writeRecord(taskId: string, filename: string, record: object): boolean {
  const folder = ownTaskDir(taskId)
  if (!folder) return false
  return orElse(false, () => {
    writeWhole(path.join(folder, filename), JSON.stringify(record))
    return true
  })
}

function readRecord(taskId: string, filename: string): Record<string, unknown> | null {
  const folder = ownTaskDir(taskId)
  if (!folder) return null
  return orElse(null, () => readKept(path.join(folder, filename), isRecord) ?? null)
}

const isCanvasId = (id: unknown): id is number => Number.isInteger(id) && Number(id) > 0

const textOrEmpty = (value: unknown) => (typeof value === 'string' ? value : '')

export const chatCacheService = {
  ...unsentMessages,
  ...taskLists,

  async saveHistory(taskId: string, payload: Partial<ChatHistoryCache>): Promise<boolean> {
    return writeRecord(taskId, HISTORY_FILENAME, {
      turns: Array.isArray(payload?.turns) ? payload.turns : [],
      savedAt: payload?.savedAt ?? Date.now(),
      version: payload?.version ?? CACHE_VERSION,
    })
  },

  async loadHistory(taskId: string): Promise<ChatHistoryCache | null> {
    const stored = readRecord(taskId, HISTORY_FILENAME)
    return Array.isArray(stored?.turns) ? (stored as unknown as ChatHistoryCache) : null
  },

  async saveArtifactFile(taskId: string, relPath: string, base64: string): Promise<string | null> {
    const target = artifact(taskId, relPath)
    if (!target) return null
    try {
      await writeLarge(target, Buffer.from(base64, 'base64'))
      return toCacheRelPath(relPath)
    } catch {
      return null
    }
  },

  async readArtifactText(taskId: string, relPath: string): Promise<string | null> {
    const target = artifact(taskId, relPath)
    return target ? readFile(target).then(decodeText, () => null) : null
  },

  async readArtifactBinary(
    taskId: string,
    relPath: string,
  ): Promise<{ base64: string; size: number } | null> {
    const target = artifact(taskId, relPath)
    const bytes = target ? await readFile(target).catch(() => null) : null
    return bytes && { base64: bytes.toString('base64'), size: bytes.length }
  },

  async clearTaskCache(taskId: string): Promise<{ success: true }> {
    const folder = ownTaskDir(taskId)
    if (folder) orElse(undefined, () => rmSync(folder, { recursive: true, force: true }))
    return { success: true }
  },

  async saveCanvasMeta(taskId: string, meta: { id: number; title: string }): Promise<boolean> {
    if (!isCanvasId(meta?.id)) return false
    const record = { id: meta.id, title: textOrEmpty(meta.title), savedAt: Date.now() }
    return writeRecord(taskId, CANVAS_META_FILENAME, record)
  },

  async loadCanvasMeta(taskId: string): Promise<CanvasMetaCache | null> {
    const stored = readRecord(taskId, CANVAS_META_FILENAME)
    if (!stored || !isCanvasId(stored.id)) return null
    return { id: stored.id, title: textOrEmpty(stored.title), savedAt: stored.savedAt as number }
  },
} satisfies ChatCacheService
