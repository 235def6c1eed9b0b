import { say } from '../say'
import { assertCreateLessonReq } from './assertCreateLessonReq'
import { countCamelHits, normalizeCamelToSnake } from './camelKeys'
import { clampTitleLength } from './clampTitleLength'
import { isCourseJsonStructure, pagesOf } from './createLessonReq'
import type { CreateLessonReq } from './createLessonReq'
import { normalizePageOrdinalAlias, normalizePageWidgetNesting } from './pageRepairs'
import { parseCourseJson } from './parseCourseJson'
import { sanitizeCreateLessonReq } from './sanitizeCreateLessonReq'

const TOLD_TO_USER = 5
const LOGGED = 25

function reportRejection(request: CreateLessonReq, errors: string[], filePath: string): void {
  const summary = errors.slice(0, TOLD_TO_USER).join('; ')
  const count = errors.length > TOLD_TO_USER ? `（共 ${errors.length} 项错误）` : ''
  const lines = errors.slice(0, LOGGED).map((error) => `\n  - ${error}`)
  say(`CreateLessonReq schema 校验失败，拒绝上送: ${filePath}${count}${lines.join('')}`)
  const pages = pagesOf(request)
    .slice(0, 3)
    .map(([index, page]) => `#${index}=[${Object.keys(page).join(',')}]`)
  say(`payload topKeys=[${Object.keys(request).join(',')}] pages(top3)=${pages.join(' | ')}`)
  try {
    window.showToast?.(`课件产物格式不合规，已拒绝上送${count}：${summary}`, 'error')
  } catch {}
}

function countRepairs(name: string, count: number, filePath: string): void {
  if (count > 0) say(`自动归一化 ${name}: 命中 ${count} ${filePath}`)
}

/** What a course file asks the backend for, with the usual slips of agents mended. */
export function readLessonRequest(text: string, filePath: string): CreateLessonReq | undefined {
  const parsed = parseCourseJson(text, filePath)
  if (parsed === undefined) return undefined
  if (!isCourseJsonStructure(parsed)) {
    say(`JSON 不符合课程结构，跳过: ${filePath}`)
    return undefined
  }
  const camelHits = countCamelHits(parsed)
  countRepairs('camelCase → snake_case', camelHits, filePath)
  const request = (camelHits > 0 ? normalizeCamelToSnake(parsed) : parsed) as CreateLessonReq
  countRepairs('page.ordinal 别名', normalizePageOrdinalAlias(request), filePath)
  countRepairs('page.widget 嵌套结构', normalizePageWidgetNesting(request), filePath)
  sanitizeCreateLessonReq(request, filePath)
  clampTitleLength(request, filePath)
  const errors = assertCreateLessonReq(request)
  if (errors.length === 0) return request
  reportRejection(request, errors, filePath)
  return undefined
}
