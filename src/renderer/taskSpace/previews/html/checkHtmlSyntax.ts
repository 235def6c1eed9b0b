/*
 * Looks for two kinds of mistakes in one pass over the tags that readTags yields. Scripts are
 * checked for stray escapes on the way, while opening and closing tags are just counted by name
 * and compared at the end. Issues of scripts therefore come before those of tags.
 */
import { t } from '../../../i18n'
import { hasStrayEscape } from './hasStrayEscape'
import { readTags } from './readTags'

export interface HtmlIssue {
  level: 'error' | 'warn'
  message: string
}

/**
 * Tags without a closing one, such as img and br, are left out, or each use would be reported.
 */
const PAIRED = new Set(
  `html head body title div span p a ul ol li dl dt dd table thead tbody tfoot tr td th caption h1 h2
  h3 h4 h5 h6 section article aside header footer nav main figure figcaption form button label fieldset
  legend select option optgroup textarea video audio iframe canvas svg picture pre blockquote code
  strong em b i u s small sub sup center details summary dialog template object map noscript`.split(
    /\s+/,
  ),
)

/** What agents often get wrong in a page: quotes escaped once too often, and tags left open. */
export function checkHtmlSyntax(html: string): HtmlIssue[] {
  const issues: HtmlIssue[] = []
  const opens = new Map<string, number>()
  const closes = new Map<string, number>()
  let index = 0
  for (const { kind, name, script } of readTags(html)) {
    if (name === 'script' && script !== undefined) {
      // Scripts without a fault count too, so the number in the message is the script's place in
      // the page, from 1.
      index++
      if (hasStrayEscape(script))
        issues.push({ level: 'error', message: t('taskSpace.htmlIssueEscapedQuote', { index }) })
    }
    if (!PAIRED.has(name) || kind === 'selfClosing') continue
    const counts = kind === 'open' ? opens : closes
    counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  for (const [tag, count] of opens) {
    const closed = closes.get(tag) ?? 0
    // Just the totals matter, not order or nesting: two opened and one closed is reported, a
    // surplus of closing tags is not.
    if (count <= closed) continue
    const values = { tag, opens: count, closes: closed }
    issues.push({ level: 'warn', message: t('taskSpace.htmlIssueUnclosedTag', values) })
  }
  return issues
}
