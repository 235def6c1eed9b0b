import { isRecord } from '../../../../shared/isRecord'

type Fields = Record<string, unknown>

/** What the backend makes a lesson of; agents write it, so that nothing about it is certain before the check. */
export type CreateLessonReq = Fields & { title: string; pages: unknown[] }

export const ALLOWED_TOP_LEVEL = new Set([
  'source',
  'kind',
  'school_id',
  'visibility',
  'title',
  'brief',
  'cover_url',
  'locale',
  'source_lesson_id',
  'pages',
  'attachments',
  'id',
  'page_count',
])
export const ALLOWED_PAGE = new Set([
  'id',
  'ordinal',
  'heading',
  'brief',
  'status',
  'error_msg',
  'widget',
  'script',
])
export const ALLOWED_WIDGET = new Set(['html', 'surface', 'initial_patch'])

export const MAX_TITLE_LENGTH = 255

/** The pages that are records, with their places. */
export const pagesOf = ({ pages }: CreateLessonReq): Array<[index: number, page: Fields]> =>
  (Array.isArray(pages) ? pages : [])
    .map((page, index): [number, unknown] => [index, page])
    .filter((entry): entry is [number, Fields] => isRecord(entry[1]))

export function isCourseJsonStructure(value: unknown): value is CreateLessonReq {
  if (!isRecord(value) || typeof value.title !== 'string' || !value.title) return false
  const first = Array.isArray(value.pages) ? value.pages[0] : undefined
  return isRecord(first) && typeof first.heading === 'string'
}
