import { isRecord } from '../../../../shared/isRecord'
import { pagesOf } from './createLessonReq'
import type { CreateLessonReq } from './createLessonReq'

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

export const escapeHtmlEntities = (text: string) =>
  text.replace(/[&<>"']/g, (sign) => ENTITIES[sign]!)

/** What guards the backend takes markup for an attack, unless it is escaped. */
export function escapeLessonHtmlForWaf(request: CreateLessonReq): void {
  for (const [, { widget }] of pagesOf(request))
    if (isRecord(widget) && typeof widget.html === 'string')
      widget.html = escapeHtmlEntities(widget.html)
}
