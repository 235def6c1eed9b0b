import { messageOf } from '../../../shared/messageOf'
import { hashContent } from './keys'
import { readCourseFile } from './files/readCourseFile'
import { callLessonCreateApi } from './request/callLessonCreateApi'
import type { CreateLessonReq } from './request/createLessonReq'
import { say } from './say'
import type { CourseKind, SyncState } from './syncState'

export interface CourseFile {
  filePath: string
  sessionId: string
  text: string
}

export interface SentCourse {
  lessonId: string
  sessionId: string
  title: string
  isUpdate: boolean
}

interface Road {
  kind: CourseKind
  /** Undefined for a file that is no course; throws for one that should have become a lesson. */
  createRequest: (file: CourseFile) => Promise<CreateLessonReq | undefined>
  onSent?: (course: SentCourse) => void
}

/** Stands before what the log says of pages. */
const labelOf = ({ kind }: Road) => (kind === 'html' ? 'HTML ' : '')

function tell({ title, isUpdate }: SentCourse): void {
  try {
    window.showToast?.(`《${title}》${isUpdate ? '更新' : '创建'}成功`, 'success')
  } catch (error) {
    say(`showToast 调用异常（静默降级）: ${messageOf(error)}`)
  }
}

/** Makes a lesson of a file, or brings its lesson up to date; a file whose content is known sends nothing. */
export function createCourseFileSync(state: SyncState) {
  const inflightSync = new Map<string, Promise<string | null>>()

  async function send(
    road: Road,
    file: CourseFile,
    cacheKey: string,
    hash: string,
  ): Promise<string | null> {
    const { filePath, sessionId } = file
    const request = await road.createRequest(file)
    if (!request) return null
    // Another run may have made the lesson meanwhile.
    const known = state.lessonIdOf(cacheKey)
    if (known) request.id = known
    const lessonId = await callLessonCreateApi(request)
    if (!lessonId) {
      state.markSyncFailed(sessionId, filePath, road.kind)
      return null
    }
    state.remember(sessionId, cacheKey, hash, lessonId)
    say(`${labelOf(road)}同步成功: lessonId=${lessonId}, path=${filePath}, cacheKey=${cacheKey}`)
    Object.assign(window, { __lastLessonId: lessonId })
    const course = { lessonId, sessionId, title: request.title, isUpdate: known !== undefined }
    road.onSent?.(course)
    tell(course)
    return lessonId
  }

  async function run(road: Road, filePath: string, sessionId: string, cacheKey: string) {
    try {
      const text = await readCourseFile(filePath, sessionId)
      if (!text) {
        say(`${labelOf(road) || '文件'}内容为空，跳过同步`)
        return null
      }
      const hash = hashContent(text)
      const known = state.recognise(sessionId, cacheKey, hash)
      if (known) {
        const reason = known.isStored ? '持久化指纹命中，跳过同步' : '内容指纹命中，跳过重复同步'
        say(`${labelOf(road)}${reason}: lessonId=${known.lessonId}, key=${cacheKey}, hash=${hash}`)
        return known.lessonId
      }
      return await send(road, { filePath, sessionId, text }, cacheKey, hash)
    } catch (error) {
      say(`${labelOf(road)}同步失败（静默降级）: ${messageOf(error)}`)
      state.markSyncFailed(sessionId, filePath, road.kind)
      return null
    }
  }

  /** Who asks for a file on its way gets what becomes of it. */
  return (road: Road) =>
    (filePath: string, sessionId: string): Promise<string | null> => {
      const cacheKey = state.cacheKeyOf(sessionId, filePath)
      const running = inflightSync.get(cacheKey)
      if (running) {
        say(`${labelOf(road)}已有同 key 请求在途，复用: cacheKey=${cacheKey}`)
        return running
      }
      const sync = run(road, filePath, sessionId, cacheKey)
      inflightSync.set(cacheKey, sync)
      return sync.finally(() => inflightSync.delete(cacheKey))
    }
}
