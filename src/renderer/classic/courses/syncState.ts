import { createFingerprints } from './fingerprints'
import { buildCacheKey, normalizeFilePathKey } from './keys'
import { say } from './say'

export type CourseKind = 'json' | 'html'

interface FailedSyncEntry {
  filePath: string
  kind: CourseKind
  failCount: number
  lastFailAt: number
}

interface LessonFingerprint {
  contentHash: string
  lessonId: string
  syncedAt: number
}

/** Which files have become which lessons, and which of them failed. */
export function createSyncState() {
  const lessonIdCache = new Map<string, string>()
  const contentHashCache = new Map<string, string>()
  const failedSyncMap = new Map<string, FailedSyncEntry>()
  const lessons = createFingerprints<LessonFingerprint>({
    storageKey: 'qf_course_lesson_sync_v1',
    name: '持久化指纹',
    isComplete: ({ lessonId }) => typeof lessonId === 'string',
  })
  const assets = createFingerprints({ storageKey: 'qf_course_asset_sync_v1', name: '资产指纹' })

  /** Another account has lessons of its own. */
  const contentKey = (contentHash: string) =>
    `${window.UserStorage?.currentScopeId() ?? ''}|${contentHash}`
  const cacheKeyOf = (sessionId: string | undefined, filePath: string) =>
    buildCacheKey(sessionId, normalizeFilePathKey(filePath))

  /** Of one session's file, or of every file of that name. */
  function keyTest(filePath: string, sessionId?: string): (key: string) => boolean {
    const wanted = cacheKeyOf(sessionId, filePath)
    return sessionId ? (key) => key === wanted : (key) => key.endsWith(wanted)
  }

  return {
    assets,
    cacheKeyOf,
    lessonIdOf: (cacheKey: string) => lessonIdCache.get(cacheKey),

    /** The lesson that this very content is already, after a reload too. */
    recognise(sessionId: string, cacheKey: string, contentHash: string) {
      const stored = lessons.find(cacheKey, contentHash)?.lessonId
      const lessonId = stored ?? contentHashCache.get(contentKey(contentHash))
      if (!lessonId) return undefined
      lessonIdCache.set(cacheKey, lessonId)
      contentHashCache.set(contentKey(contentHash), lessonId)
      if (!stored) lessons.keep(sessionId, cacheKey, { contentHash, lessonId })
      return { lessonId, isStored: stored !== undefined }
    },

    remember(sessionId: string, cacheKey: string, contentHash: string, lessonId: string): void {
      lessonIdCache.set(cacheKey, lessonId)
      contentHashCache.set(contentKey(contentHash), lessonId)
      lessons.keep(sessionId, cacheKey, { contentHash, lessonId })
      if (failedSyncMap.delete(cacheKey)) say(`清除失败标记: key=${cacheKey}`)
    },

    markSyncFailed(sessionId: string, filePath: string, kind: CourseKind): void {
      if (!sessionId) return
      const key = cacheKeyOf(sessionId, filePath)
      const failCount = (failedSyncMap.get(key)?.failCount ?? 0) + 1
      failedSyncMap.set(key, { filePath, kind, failCount, lastFailAt: Date.now() })
      say(`标记同步失败: kind=${kind}, key=${key}, failCount=${failCount}`)
    },

    getFailedSyncCandidates: (sessionId: string): FailedSyncEntry[] =>
      [...failedSyncMap].filter(([key]) => key.startsWith(`${sessionId}|`)).map(([, one]) => one),

    clearLessonId(filePath: string, sessionId?: string): void {
      const isMeant = keyTest(filePath, sessionId)
      for (const key of [...lessonIdCache.keys()].filter(isMeant)) lessonIdCache.delete(key)
      lessons.forget(isMeant)
    },

    getLessonId: (filePath: string, sessionId?: string): string | undefined =>
      [...lessonIdCache].find(([key]) => keyTest(filePath, sessionId)(key))?.[1],

    clearFingerprints(): void {
      lessons.clear()
      assets.clear()
    },
  }
}

export type SyncState = ReturnType<typeof createSyncState>
