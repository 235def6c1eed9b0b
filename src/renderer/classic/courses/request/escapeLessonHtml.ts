import { isRecord } from '../../../../shared/isRecord'
import { escapeHtmlEntities } from '../../../../shared/text/htmlEntities'
import { pagesOf } from './createLessonReq'
import type { CreateLessonReq } from './createLessonReq'

/** What guards the backend takes markup for an attack, unless it is escaped. */
export function escapeLessonHtmlForWaf(request: CreateLessonReq): void {
  for (const [, { widget }] of pagesOf(request))
    if (isRecord(widget) && typeof widget.html === 'string')
      widget.html = escapeHtmlEntities(widget.html)
}
