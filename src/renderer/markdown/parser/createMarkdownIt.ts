import createParser from 'markdown-it'
import type { MarkdownIt } from 'markdown-it'
import abbreviations from 'markdown-it-abbr'
import cjkFriendly from 'markdown-it-cjk-friendly'
import definitionLists from 'markdown-it-deflist'
import { full as emojiCodes } from 'markdown-it-emoji'
import footnotes from 'markdown-it-footnote'
import insertedText from 'markdown-it-ins'
import highlightedText from 'markdown-it-mark'
import subscript from 'markdown-it-sub'
import superscript from 'markdown-it-sup'
import taskLists from 'markdown-it-task-lists'
import { withoutFileScheme } from '../../../shared/artifactPaths'
import { applyChatPolicy } from './chatPolicy'
import { linkAddresses } from './linkAddresses'
import { markLong, roomOf } from './markLong'
import { keepOrdinarySigns } from './ordinarySigns'
import { markPieces } from './pieces'

export interface MarkdownOptions {
  html: boolean
  xhtmlOut: boolean
  breaks: boolean
  linkify: boolean
  emoji: boolean
  typographer: boolean
  langPrefix: string
  quotes: string
  tableClass: string
  taskLists: boolean
  anchorAttributes: Record<string, string>
}

const SHORT_CELL = 9

const CHECK_BOX = '<input class="task-list-item-checkbox"'

/** A parser for agents' text. What it returns still has to be cleaned. */
export function createMarkdownIt(options: MarkdownOptions): MarkdownIt {
  const parser = createParser(options)
    .use(subscript)
    .use(superscript)
    .use(footnotes)
    .use(definitionLists)
    .use(abbreviations)
    .use(insertedText)
    .use(highlightedText)
    .use(taskLists, { enabled: options.taskLists })
    .use(cjkFriendly)
  if (options.emoji) parser.use(emojiCodes, { shortcuts: {} })
  keepOrdinarySigns(parser)
  linkAddresses(parser)
  markPieces(parser)
  markLong(parser)

  // What has no scheme is a file; one that only agents know would be refused.
  const normalizeLink = parser.normalizeLink.bind(parser)
  parser.normalizeLink = (url) =>
    normalizeLink(withoutFileScheme(url).replace(/^www\.[\w-]+\./i, 'http://$&'))

  const validateLink = parser.validateLink.bind(parser)
  parser.validateLink = (url) => /^data:image\/svg\+xml/i.test(url.trim()) || validateLink(url)

  const { rules } = parser.renderer
  rules.table_open = () => `<div class="${options.tableClass}"><table>\n`
  rules.table_close = () => '</table></div>\n'
  rules.td_open = (tokens, index, _options, _env, self) => {
    if (roomOf(tokens[index + 1]!.content) <= SHORT_CELL)
      tokens[index]!.attrSet('class', 'is-short')
    return self.renderToken(tokens, index, _options)
  }
  rules.link_open = (tokens, index, _options, _env, self) => {
    const token = tokens[index]!
    for (const [name, value] of Object.entries(options.anchorAttributes)) token.attrSet(name, value)
    return self.renderToken(tokens, index, _options)
  }
  rules.html_block = rules.html_inline = (tokens, index) => {
    const { content } = tokens[index]!
    return content.startsWith(CHECK_BOX) ? content : applyChatPolicy(content)
  }
  return parser
}

const parsers = new Map<string, MarkdownIt>()

/** Building a parser takes longer than reading a short text, so texts with the same options share one. */
export function sharedMarkdownIt(options: MarkdownOptions): MarkdownIt {
  const key = JSON.stringify(options)
  // Of a copy: with functions among the options it would hold on to the page that asked first.
  const parser = parsers.get(key) ?? createMarkdownIt(JSON.parse(key) as MarkdownOptions)
  parsers.set(key, parser)
  return parser
}
