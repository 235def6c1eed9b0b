import { messageOf } from '../../../../shared/messageOf'
import { say } from '../say'
import { host } from '../../bridge/host'
import { relativePathOf } from './taskFiles'

/** The text of a task's file; null for one without any. */
export async function readCourseFile(filePath: string, sessionId: string): Promise<string | null> {
  const { readTaskFile } = host()
  if (!readTaskFile) {
    say('readTaskFile API 不可用')
    return null
  }
  if (!sessionId) {
    say('无 sessionId，跳过')
    return null
  }
  const path = relativePathOf(filePath)
  say(`readCourseFile: sid=${sessionId}, path=${filePath}, rel=${path}`)
  try {
    const { type, content } = await readTaskFile(sessionId, path)
    say(`readTaskFile 结果: type=${type}, length=${content?.length ?? 0}`)
    return (type === 'text' && content) || null
  } catch (error) {
    say(`readTaskFile 失败: ${messageOf(error)}`)
    return null
  }
}
