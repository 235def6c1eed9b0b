import { say } from '../say'
import { MAX_TITLE_LENGTH } from './createLessonReq'

export function clampTitleLength(request: { title: unknown }, filePath: string): void {
  if (typeof request.title !== 'string') return
  const characters = [...request.title]
  if (characters.length <= MAX_TITLE_LENGTH) return
  const title = characters.slice(0, MAX_TITLE_LENGTH).join('')
  request.title = title
  say(`title 长度 ${characters.length} 超过 ${MAX_TITLE_LENGTH}，已截断: ${filePath} -> "${title}"`)
}
