import { escapeHtml } from '../../../classic/text/html'
import { createParser } from './createParser'
import { protectMath } from './protectMath'
import { sanitizeRenderedHtml } from './sanitizeRenderedHtml'

/** A Markdown text of anyone as markup for the page; as plain text where that fails. */
export function parseMarkdown(source: string): string {
  if (!source) return ''
  try {
    const { text, restoreMath } = protectMath(source)
    // Cleaned last, so that no formula carries markup past it.
    return sanitizeRenderedHtml(restoreMath(createParser(restoreMath).parse(text) as string))
  } catch (error) {
    window.log?.(`[Markdown][ERROR] ${error}`)
    return `<p>${escapeHtml(source).replaceAll('\n', '<br>')}</p>`
  }
}
