import { isRecord } from '../../../../shared/isRecord'
import { isForbiddenCamel } from './camelKeys'
import { MAX_TITLE_LENGTH } from './createLessonReq'
import type { CreateLessonReq } from './createLessonReq'

const REQUIRED_TOP_LEVEL = ['source', 'kind', 'visibility', 'title', 'locale', 'pages']
const REQUIRED_PAGE = ['id', 'ordinal', 'heading', 'widget', 'script']

const missing = (record: object, keys: string[]) =>
  keys.filter((key) => !Object.hasOwn(record, key))

const camelKeys = (record: object) => Object.keys(record).filter(isForbiddenCamel)

function checkStep(step: unknown, place: string): string[] {
  if (!isRecord(step)) return [`${place} not object`]
  if (typeof step.kind !== 'string' || !step.kind) return [`${place} missing kind`]
  return camelKeys(step).map((key) => `${place} uses camelCase "${key}"`)
}

function checkWidget(widget: unknown, place: string): string[] {
  if (!isRecord(widget)) return [`${place} missing`]
  return [
    ...(typeof widget.html === 'string' ? [] : [`${place}.html missing`]),
    ...camelKeys(widget).map((key) => `${place} uses camelCase "${key}"`),
  ]
}

function checkPage(page: unknown, place: string): string[] {
  if (!isRecord(page)) return [`${place} not object`]
  const { widget, script } = page
  return [
    ...missing(page, REQUIRED_PAGE).map((key) => `${place} missing: ${key}`),
    ...camelKeys(page).map((key) => `${place} uses camelCase "${key}" (proto requires snake_case)`),
    ...checkWidget(widget, `${place}.widget`),
    ...(Array.isArray(script)
      ? script.flatMap((step, index) => checkStep(step, `${place}.script[${index}]`))
      : [`${place}.script missing`]),
  ]
}

/** What keeps a course from becoming a lesson; nothing for one that may go out. */
export function assertCreateLessonReq(request: CreateLessonReq): string[] {
  const { title, pages } = request
  const length = typeof title === 'string' ? [...title].length : 0
  return [
    ...missing(request, REQUIRED_TOP_LEVEL).map((key) => `top-level missing: ${key}`),
    ...(length > MAX_TITLE_LENGTH ? [`title length=${length} > ${MAX_TITLE_LENGTH}`] : []),
    ...(Array.isArray(pages)
      ? pages.flatMap((page, index) => checkPage(page, `page[${index}]`))
      : ['pages is not an array']),
  ]
}
