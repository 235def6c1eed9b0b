import { isRecord } from '../../../../shared/isRecord'
import { ALLOWED_WIDGET, pagesOf } from './createLessonReq'
import type { CreateLessonReq } from './createLessonReq'

/** In lower case. */
const PAGE_ORDINAL_ALIASES = new Set([
  'ordinal',
  'ordinalno',
  'ordinal_no',
  'order',
  'pageordinal',
  'page_ordinal',
  'pageindex',
  'page_index',
  'pagenumber',
  'page_number',
  'pageno',
  'page_no',
  'index',
  'seq',
  'sequence',
])

/** Answers how many pages called their place by another name. */
export function normalizePageOrdinalAlias(request: CreateLessonReq): number {
  let changed = 0
  for (const [, page] of pagesOf(request)) {
    if (Object.hasOwn(page, 'ordinal')) continue
    const alias = Object.keys(page).find((key) => PAGE_ORDINAL_ALIASES.has(key.toLowerCase()))
    if (alias === undefined) continue
    page.ordinal = page[alias]
    delete page[alias]
    changed++
  }
  return changed
}

/** Answers how many pages had the parts of their widget beside it. */
export function normalizePageWidgetNesting(request: CreateLessonReq): number {
  let changed = 0
  for (const [, page] of pagesOf(request)) {
    if (isRecord(page.widget)) continue
    delete page.widget
    const parts = Object.entries(page).filter(([key]) => ALLOWED_WIDGET.has(key))
    if (parts.length === 0) continue
    for (const [key] of parts) delete page[key]
    page.widget = Object.fromEntries(parts)
    changed++
  }
  return changed
}
