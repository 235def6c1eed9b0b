/*
 * Short texts are compared with their complete HTML, including the line end after a paragraph. The
 * cases cover escaping, links, the clean-up of characters before parsing, and tables without a
 * separator line.
 */
import { expect, test } from 'vitest'
import { renderEventMarkdown } from './renderEventMarkdown'

test.each([
  ['markup is text', '<img src=x onerror=alert(1)>', '<p>&lt;img src=x onerror=alert(1)&gt;</p>\n'],
  [
    'an address that would run a script is no link',
    '[a](javascript:alert(1))',
    '<p>[a](javascript:alert(1))</p>\n',
  ],
  [
    'links open outside the page',
    'https://a.test',
    '<p><a href="https://a.test" target="_blank" rel="noopener noreferrer">https://a.test</a></p>\n',
  ],
  [
    'line ends, marks and wide blanks of other systems',
    '\uFEFF**一、**二\r\na\u3000b',
    '<p><strong>一、</strong>二<br>\na b</p>\n',
  ],
  ['nothing', '', ''],
])('%s', (_what, text, html) => expect(renderEventMarkdown(text)).toBe(html))

test('a table that lacks the line below its head is one all the same', () => {
  const complete = renderEventMarkdown('| a | b |\n|---|---|\n| 1 | 2 |\n| 3 | 4 |')
  expect(complete).toContain('<table class="md-table">')
  // Equal output also shows that just one separator is added: the second data row follows a line
  // that begins with "|", so it isn't taken for a head.
  expect(renderEventMarkdown('| a | b |\n| 1 | 2 |\n| 3 | 4 |')).toBe(complete)
})
