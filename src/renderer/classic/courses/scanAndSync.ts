import { messageOf } from '../../../shared/messageOf'
import { findCandidates } from './candidates'
import type { CourseScanCandidate } from './candidates'
import { host } from '../bridge/host'
import { say, TAG } from './say'
import type { CourseKind, SyncState } from './syncState'

const SCAN_THROTTLE_INTERVAL_MS = 5000

export interface CourseScanResult {
  syncedLessonIds: string[]
  candidateCount: number
}

export type CourseHandlers = Record<
  CourseKind,
  (filePath: string, sessionId: string) => Promise<string | null>
>

interface Throttle {
  lastRunAt: number
  lastResult: CourseScanResult
  inflight?: Promise<CourseScanResult>
}

const nothing = (): CourseScanResult => ({ syncedLessonIds: [], candidateCount: 0 })

/** Finds the courses that a task's agent has written, and makes lessons of them. */
export function createCourseScan(state: SyncState, handlers: CourseHandlers) {
  const scanThrottleMap = new Map<string, Throttle>()

  async function handle({ kind, path }: CourseScanCandidate, sessionId: string): Promise<string[]> {
    try {
      const lessonId = await handlers[kind](path, sessionId)
      if (!lessonId) return []
      say(`scanAndSync 命中(${kind}): ${path} → lessonId=${lessonId}`)
      return [lessonId]
    } catch (error) {
      say(`scanAndSync 单条异常(继续下一个): kind=${kind}, path=${path}, err=${messageOf(error)}`)
      return []
    }
  }

  async function scan(sessionId: string, sinceMs: number): Promise<CourseScanResult> {
    const { listTaskFiles } = host()
    if (!listTaskFiles) return nothing()
    const candidates = findCandidates((await listTaskFiles(sessionId)) ?? [], sinceMs)
    if (candidates.length === 0) {
      if (sinceMs > 0) say(`scanAndSync sid=${sessionId}, 基线 ${sinceMs} 后无新增课程候选`)
      return nothing()
    }
    const names = candidates.map(({ kind, path }) => `${kind}:${path}`).join(', ')
    say(`scanAndSync sid=${sessionId}, sinceMs=${sinceMs}, 候选文件: ${names}`)
    const syncedLessonIds: string[] = []
    for (const candidate of candidates)
      syncedLessonIds.push(...(await handle(candidate, sessionId)))
    const { length } = syncedLessonIds
    if (length > 0) say(`scanAndSync 完成，共同步 ${length} 个课程: ${syncedLessonIds.join(', ')}`)
    else {
      say(`scanAndSync 未命中任何可同步的课程候选（候选 ${candidates.length} 个）`)
      const counts = `sessionId=${sessionId} | 候选数=${candidates.length}`
      console.warn(`${TAG} ⚠ scanAndSync 结束但未产出 lessonId | ${counts}`)
    }
    return { syncedLessonIds, candidateCount: candidates.length }
  }

  async function doScanAndSync(sessionId: string, sinceMs: number): Promise<CourseScanResult> {
    try {
      return await scan(sessionId, sinceMs)
    } catch (error) {
      say(`scanAndSync 异常: ${messageOf(error)}`)
      return nothing()
    }
  }

  /** So that files which failed go the whole way again. */
  function resetFailed(sessionId: string): void {
    const failed = state.getFailedSyncCandidates(sessionId)
    if (failed.length === 0) return
    say(`强制重试模式：复位 ${failed.length} 个失败主资产 sid=${sessionId}`)
    for (const { filePath } of failed) state.clearLessonId(filePath, sessionId)
  }

  return {
    clearThrottle: () => scanThrottleMap.clear(),

    /** Several calls at the end of a turn share one scan, unless the user asked for it. */
    async scanAndSync(sessionId: string, sinceMs = 0, forceRetryFailed = false) {
      const known = scanThrottleMap.get(sessionId)
      if (forceRetryFailed) {
        resetFailed(sessionId)
        say(`scanAndSync 强制重试模式，绕过节流 sid=${sessionId}`)
      } else if (known?.inflight) {
        say(`scanAndSync 节流：复用同 sid 在途扫描 sid=${sessionId}`)
        return known.inflight
      } else if (known && Date.now() - known.lastRunAt < SCAN_THROTTLE_INTERVAL_MS) {
        const age = Date.now() - known.lastRunAt
        say(`scanAndSync 节流命中：${age}ms 前刚扫过，复用上次结果 sid=${sessionId}`)
        return known.lastResult
      }
      const inflight = doScanAndSync(sessionId, sinceMs)
      const { lastRunAt = 0, lastResult = nothing() } = known ?? {}
      scanThrottleMap.set(sessionId, { lastRunAt, lastResult, inflight })
      const result = await inflight
      scanThrottleMap.set(sessionId, { lastRunAt: Date.now(), lastResult: result })
      return result
    },
  }
}
