import { createMarkdownIt } from '../parser/createMarkdownIt'
import type { MarkdownOptions } from '../parser/createMarkdownIt'

/** As the page reads an answer, unless told otherwise. */
export const answerParser = (more: Partial<MarkdownOptions> = {}) =>
  createMarkdownIt({
    html: true,
    xhtmlOut: true,
    breaks: false,
    linkify: true,
    emoji: true,
    typographer: false,
    langPrefix: 'language-',
    quotes: '“”‘’',
    tableClass: 'table',
    taskLists: true,
    anchorAttributes: {},
    ...more,
  })
