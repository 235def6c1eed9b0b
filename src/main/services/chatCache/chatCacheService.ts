import { rmSync } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import path from 'node:path'
import { withdrawWrites } from '../../../files/lateWrites'
import { readKept } from '../../../files/readKept'
import { writeWhole } from '../../../files/writeWhole'
import { writeLarge } from '../../../files/writeLarge'
import { normalizeArtifactPath } from '../../../shared/artifactPaths'
import type {
  CanvasMetaCache,
  ChatCacheService,
  ChatHistoryCache,
  ChatHistoryChange,
} from '../../../shared/hostServices'
import { isRecord } from '../../../shared/isRecord'
import { decodeText } from '../../../shared/text/decodeText'
import { getCurrentUserId } from '../auth/signedIn'
import { getChatCacheRoot, ownTaskDir, resolveArtifactTarget } from './cachePaths'
import { addChange, readHistory, writeHistory } from './storedHistory'
import { taskLists } from './taskLists'
import { unsentMessages } from './unsentMessages'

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

/** Nothing is kept for a task that has no folder, as when nobody is signed in. */
function inFolder<T, F>(taskId: string, fallback: F, work: (folder: string) => T): T | F {
  const folder = ownTaskDir(taskId)
  return folder ? orElse(fallback, () => work(folder)) : fallback
}

const isCanvasId = (id: unknown): id is number => Number.isInteger(id) && Number(id) > 0

const textOrEmpty = (value: unknown) => (typeof value === 'string' ? value : '')

export const chatCacheService = {
  ...unsentMessages,
  ...taskLists,

  async saveHistory(taskId: string, payload: Partial<ChatHistoryCache>): Promise<boolean> {
    const history = {
      turns: Array.isArray(payload?.turns) ? payload.turns : [],
      savedAt: payload?.savedAt ?? Date.now(),
      version: payload?.version ?? CACHE_VERSION,
      revision: payload?.revision,
    }
    return inFolder(taskId, false, (folder) => {
      writeHistory(folder, history)
      return true
    })
  },

  async changeHistory(taskId: string, change: ChatHistoryChange): Promise<boolean> {
    return inFolder(taskId, false, (folder) => addChange(folder, change))
  },

  async loadHistory(taskId: string): Promise<ChatHistoryCache | null> {
    return inFolder(taskId, null, readHistory)
  },

  async saveArtifactFile(taskId: string, relPath: string, base64: string): Promise<string | null> {
    const target = artifact(taskId, relPath)
    if (!target) return null
    try {
      await writeLarge(target, Buffer.from(base64, 'base64'))
      return normalizeArtifactPath(relPath)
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

  async getArtifactTime(taskId: string, relPath: string): Promise<number | null> {
    const target = artifact(taskId, relPath)
    return target
      ? stat(target).then(
          ({ mtimeMs }) => mtimeMs,
          () => null,
        )
      : null
  },

  async clearTaskCache(taskId: string): Promise<{ success: true }> {
    inFolder(taskId, undefined, (folder) => {
      void withdrawWrites(folder)
      rmSync(folder, { recursive: true, force: true })
    })
    return { success: true }
  },

  async saveCanvasMeta(taskId: string, meta: { id: number; title: string }): Promise<boolean> {
    if (!isCanvasId(meta?.id)) return false
    const record = { id: meta.id, title: textOrEmpty(meta.title), savedAt: Date.now() }
    return inFolder(taskId, false, (folder) => {
      writeWhole(path.join(folder, CANVAS_META_FILENAME), JSON.stringify(record))
      return true
    })
  },

  async loadCanvasMeta(taskId: string): Promise<CanvasMetaCache | null> {
    const stored = inFolder(taskId, undefined, (folder) =>
      readKept(path.join(folder, CANVAS_META_FILENAME), isRecord),
    )
    if (!stored || !isCanvasId(stored.id)) return null
    return { id: stored.id, title: textOrEmpty(stored.title), savedAt: stored.savedAt as number }
  },
} satisfies ChatCacheService
