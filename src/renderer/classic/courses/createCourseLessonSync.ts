import { isCourseHtmlCandidate, isCourseJsonCandidate } from './candidates'
import { createJsonRequest, recordCourse } from './createJsonRequest'
import { createDebugDump } from './debugDump'
import { createPageRequest } from './page/createPageRequest'
import { isCourseJsonStructure } from './request/createLessonReq'
import { createCourseScan } from './scanAndSync'
import { createCourseFileSync } from './syncCourseFile'
import { createSyncState } from './syncState'

/** Makes lessons of the courses that agents write, for whoever calls it when a turn has ended. */
export function createCourseLessonSync() {
  const state = createSyncState()
  const syncAs = createCourseFileSync(state)
  const handleCourseJsonWrite = syncAs({
    kind: 'json',
    createRequest: createJsonRequest,
    onSent: recordCourse,
  })
  const handleCourseHtmlWrite = syncAs({
    kind: 'html',
    createRequest: (file) => createPageRequest(state.assets, file),
  })
  const scan = createCourseScan(state, { json: handleCourseJsonWrite, html: handleCourseHtmlWrite })

  return {
    handleCourseJsonWrite,
    handleCourseHtmlWrite,
    isCourseJsonCandidate,
    isCourseHtmlCandidate,
    isCourseJsonStructure,
    clearLessonId: state.clearLessonId,
    clearAllSyncedFingerprints(): void {
      state.clearFingerprints()
      scan.clearThrottle()
    },
    getLessonId: state.getLessonId,
    scanAndSync: scan.scanAndSync,
    debug: createDebugDump(handleCourseJsonWrite),
  }
}

export type CourseLessonSync = ReturnType<typeof createCourseLessonSync>
