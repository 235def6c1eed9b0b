/*
 * Builds a markdown-it parser whose render rules write the page's own markup for code, tables,
 * breaks, headings and images. Raw HTML passes through it. Parser and slugger are made together,
 * so a new parser is needed for each text: a second text read by the same one would go on with the
 * heading numbers of the first.
 */
import createMarkdownIt from 'markdown-it'
import type { MarkdownIt } from 'markdown-it'
import cjkFriendly from 'markdown-it-cjk-friendly'
import { withoutFileScheme } from '../../../../shared/artifactPaths'
import { linkAddresses } from '../../../markdown/parser/linkAddresses'
import { markLong } from '../../../markdown/parser/markLong'
import { guardMarks } from '../../../markdown/parser/ordinarySigns'
import { codeRenderer } from './codeRenderer'
import { escapeAttr } from './escapeAttr'
import { toLocalImageUrl } from './imageAddress'
import { createSlugger } from './slugify'
import { markTasks } from './markTasks'

/**
 * A parser for files, which reads as that of answers does. What it returns still has to be cleaned.
 * @param restoreMath gives code its formulas back, which stay text there
 */
export function createParser(restoreMath: (text: string) => string): MarkdownIt {
  const slugify = createSlugger()
  const parser = createMarkdownIt({ html: true, linkify: true, breaks: true }).use(cjkFriendly)
  guardMarks(parser)
  linkAddresses(parser)
  markTasks(parser)
  markLong(parser)
  // Addresses are judged when the markup is cleaned, and name files as they stand.
  parser.validateLink = () => true
  parser.normalizeLink = withoutFileScheme

  // The content of a block ends with a line break, which would add a line to the count. Formulas
  // go back before codeRenderer escapes the text, because an escaped placeholder would no longer
  // match the pattern that finds it.
  const code = (text: string, info = '') => codeRenderer(restoreMath(text.replace(/\n$/, '')), info)
  Object.assign(parser.renderer.rules, {
    fence: (tokens, index) => code(tokens[index]!.content, tokens[index]!.info.trim()),
    code_block: (tokens, index) => code(tokens[index]!.content),
    // Restored first and escaped after, for the same reason as in blocks.
    code_inline: (tokens, index) =>
      `<code class="chat-md__inline-code">${escapeAttr(restoreMath(tokens[index]!.content))}</code>`,
    // Opens two elements, so table_close has to close both.
    table_open: () => '<div class="md-table-wrapper"><table class="md-table">',
    table_close: () => '</table></div>',
    softbreak: () => '<br>',
    hardbreak: () => '<br>',
    s_open: () => '<del>',
    s_close: () => '</del>',
    heading_open(tokens, index, options, env, self) {
      // The token after the opening one holds the heading's inline content. The slug is made from
      // its rendered form, so "A & B" is read as "A &amp; B" and gets the id "a-amp-b".
      const content = self.renderInline(tokens[index + 1]!.children!, options, env)
      return `<${tokens[index]!.tag} id="${escapeAttr(slugify(content))}">`
    },
    image(tokens, index, options, env, self) {
      const image = tokens[index]!
      const read = (name: string) => String(image.attrGet(name) ?? '')
      const text = escapeAttr(self.renderInlineAsText(image.children!, options, env))
      // Without a title this is the empty string, so no attribute is written.
      const title = read('title') && ` title="${escapeAttr(read('title'))}"`
      return `<img src="${escapeAttr(toLocalImageUrl(read('src')))}" alt="${text}"${title}>`
    },
  } satisfies MarkdownIt['renderer']['rules'])
  return parser
}
