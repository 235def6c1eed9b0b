import { findAndUploadCover } from './files/findAndUploadCover'
import { host } from '../bridge/host'
import { escapeLessonHtmlForWaf } from './request/escapeLessonHtml'
import { readLessonRequest } from './request/readLessonRequest'
import { say } from './say'
import type { CourseFile, SentCourse } from './syncCourseFile'
import { userLabel } from './userLabel'

/** A course file holds the whole lesson. */
export async function createJsonRequest({ text, filePath, sessionId }: CourseFile) {
  const request = readLessonRequest(text, filePath)
  if (!request) return undefined
  request.source = userLabel()
  escapeLessonHtmlForWaf(request)
  const coverUrl = await findAndUploadCover(sessionId, filePath)
  if (coverUrl) {
    request.cover_url = coverUrl
    say(`注入 cover_url=${coverUrl} (JSON 链路)`)
  }
  return request
}

export function recordCourse({ lessonId, sessionId, title, isUpdate }: SentCourse): void {
  const record = { ts: new Date().toISOString(), type: 'course_create', lessonId, sessionId }
  host().writeMessageLog?.(JSON.stringify({ ...record, title, isUpdate }))
}
