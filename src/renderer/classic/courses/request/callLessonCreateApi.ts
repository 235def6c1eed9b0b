import { messageOf } from '../../../../shared/messageOf'
import { retryAsync } from '../retryAsync'
import { say } from '../say'
import type { CreateLessonReq } from './createLessonReq'

const PATH = '/qf/course/v1/lessons/create'

/** The id of the lesson that a request made or changed; null when none of its tries came through. */
export async function callLessonCreateApi(request: CreateLessonReq): Promise<string | null> {
  try {
    return await retryAsync(async () => {
      const reply = await window.AuthUtils!.zobrinRequest!(PATH, request, 'POST', true, '课件同步')
      const id = reply?.lesson?.id || reply?.lesson_id
      if (!id) throw new Error('lessons/create 返回空 lesson_id')
      return String(id)
    }, 'lessons/create')
  } catch (error) {
    say(`API 调用最终失败: ${messageOf(error)}`)
    return null
  }
}
