import { findAndUploadCover } from '../files/findAndUploadCover'
import { host } from '../../bridge/host'
import { relativePathOf } from '../files/taskFiles'
import { uploadAsset } from '../files/uploadAsset'
import { clampTitleLength } from '../request/clampTitleLength'
import type { CreateLessonReq } from '../request/createLessonReq'
import { say } from '../say'
import type { CourseFile } from '../syncCourseFile'
import type { SyncState } from '../syncState'
import { userLabel } from '../userLabel'
import { readLatestCourseMeta } from './courseMeta'
import { uploadSiblingAssets } from './siblingAssets'

const deriveTitleFromHtmlName = (fileName: string) =>
  fileName
    .replace(/\.[^.]+$/, '')
    .replace(/-course$/i, '')
    .trim() || '课程附件'

/** A course page is published with what lies beside it, and its lesson leads there. */
export async function createPageRequest(
  assets: SyncState['assets'],
  { filePath, sessionId }: CourseFile,
): Promise<CreateLessonReq | undefined> {
  if (!host().uploadCourseAsset) {
    say('uploadCourseAsset API 不可用，跳过 HTML 同步')
    return undefined
  }
  const relativePath = relativePathOf(filePath)
  const authToken = window.AuthUtils?.getAuthToken()
  if (!authToken) throw new Error('未获取到 authToken，HTML 上传中止')
  const page = await uploadAsset({ sessionId, relativePath, authToken, tag: 'HTML ' })
  await uploadSiblingAssets(assets, { sessionId, pagePath: relativePath, authToken })

  const name = relativePath.split(/[/\\]/).at(-1)!
  const { pageCount, brief = '' } = await readLatestCourseMeta(sessionId)
  const coverUrl = await findAndUploadCover(sessionId, relativePath)
  const request: CreateLessonReq = {
    source: userLabel(),
    kind: 'asset',
    visibility: 'private',
    title: deriveTitleFromHtmlName(name),
    brief,
    locale: 'zh-CN',
    pages: [],
    attachments: [{ url: page.url, name, mime: 'text/html', size: page.size ?? 0 }],
    ...(pageCount && { page_count: pageCount }),
    ...(coverUrl && { cover_url: coverUrl }),
  }
  clampTitleLength(request, relativePath)
  return request
}
