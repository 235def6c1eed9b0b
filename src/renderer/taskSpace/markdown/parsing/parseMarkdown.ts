import { escapeHtml } from '../../../classic/text/html'
import { renderPieces } from './renderPieces'
import { sanitizeRenderedHtml } from './sanitizeRenderedHtml'

/** For a text that the parser can't read. */
export function showAsText(source: string, error: unknown): string {
  window.log?.(`[Markdown][ERROR] ${error}`)
  return `<p>${escapeHtml(source).replaceAll('\n', '<br>')}</p>`
}

/** A Markdown text of anyone as markup for the page; as plain text where that fails. */
export function parseMarkdown(source: string): string {
  if (!source) return ''
  try {
    // Cleaned last, so that no formula carries markup past it.
    return sanitizeRenderedHtml(renderPieces(source).join(''))
  } catch (error) {
    return showAsText(source, error)
  }
}
