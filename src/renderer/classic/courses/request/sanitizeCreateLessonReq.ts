import { isRecord } from '../../../../shared/isRecord'
import { say } from '../say'
import { ALLOWED_PAGE, ALLOWED_TOP_LEVEL, ALLOWED_WIDGET, pagesOf } from './createLessonReq'
import type { CreateLessonReq } from './createLessonReq'

const SHOWN = 20

function strip(record: Record<string, unknown>, allowed: Set<string>, place: string): string[] {
  const others = Object.keys(record).filter((key) => !allowed.has(key))
  for (const key of others) delete record[key]
  return others.map((key) => `${place}.${key}`)
}

/** Takes out what the backend doesn't know, which is no fault of the course. */
export function sanitizeCreateLessonReq(request: CreateLessonReq, filePath: string): void {
  const removed = [
    ...strip(request, ALLOWED_TOP_LEVEL, 'top'),
    ...pagesOf(request).flatMap(([index, page]) => [
      ...strip(page, ALLOWED_PAGE, `page[${index}]`),
      ...(isRecord(page.widget) ? strip(page.widget, ALLOWED_WIDGET, `page[${index}].widget`) : []),
    ]),
  ]
  if (removed.length === 0) return
  const rest = removed.length > SHOWN ? ` ...(共 ${removed.length})` : ''
  const names = removed.slice(0, SHOWN).join(', ')
  say(`已静默剥离 ${removed.length} 个非白名单字段: ${filePath} -> ${names}${rest}`)
}
