/*
 * Markdown becomes filtered HTML in four steps: characters are normalized, missing table
 * separators added, the text parsed, and the result passed through a list of permitted tags and
 * attributes. Parser and filter are built at the first text that isn't empty and shared by later
 * calls. A failure is logged and gives an empty string, so callers needn't catch anything.
 */
import createParser from 'markdown-it'
import cjkFriendly from 'markdown-it-cjk-friendly'
import { FilterXSS, getDefaultWhiteList } from 'xss'
import { fixTableSeparator } from './tableSeparators'

function createRenderer(): (text: string) => string {
  const parser = createParser({ html: false, linkify: true, breaks: true, typographer: false })
  parser.use(cjkFriendly)
  const { rules } = parser.renderer
  rules.table_open = (tokens, index, options, _env, self) => {
    // The class must be on the token before renderToken writes its attributes out.
    tokens[index]!.attrJoin('class', 'md-table')
    return self.renderToken(tokens, index, options)
  }
  rules.link_open = (tokens, index, options, _env, self) => {
    const link = tokens[index]!
    if (!link.attrGet('target')) link.attrSet('target', '_blank')
    if (!link.attrGet('rel')) link.attrSet('rel', 'noopener noreferrer')
    return self.renderToken(tokens, index, options)
  }
  // An entry here replaces the default one for its tag and isn't merged with it. An attribute that
  // the rules above add must therefore be listed, or the filter drops it again, as it would
  // "class" on a table.
  const filter = new FilterXSS({
    css: false,
    whiteList: {
      ...getDefaultWhiteList(),
      a: ['href', 'title', 'target', 'rel'],
      table: ['class'],
      thead: [],
      tbody: [],
      tr: [],
      td: ['colspan', 'rowspan', 'align'],
      th: ['colspan', 'rowspan', 'align'],
      code: ['class'],
      pre: ['class'],
    },
  })
  return (text) => filter.process(parser.render(text))
}

let render: ReturnType<typeof createRenderer> | undefined

const normalize = (text: string) =>
  text
    .replace(/^\uFEFF/, '')
    .replace(/\r\n?/g, '\n')
    .replace(/[\u00A0\u3000]/g, ' ')

/** Safe HTML of a short text, such as a card on a canvas; empty when it can't be read. */
export function renderEventMarkdown(text: string): string {
  if (!text) return ''
  try {
    // If building fails, nothing is stored, and the next call tries again.
    render ??= createRenderer()
    return render(fixTableSeparator(normalize(text)))
  } catch (error) {
    console.error('[markdown] render failed:', error)
    return ''
  }
}
