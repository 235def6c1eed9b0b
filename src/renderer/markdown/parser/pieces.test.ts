/*
 * A Markdown source is rendered, and the HTML is cut at the marks that the renderer left in it.
 * One test follows a paragraph long enough to be cut, the other those that must stay in one piece.
 */
import { expect, test } from 'vitest'
import { splitPieces, withoutPieces } from './pieces'
import { answerParser } from '../testing/answerParser'

const parser = answerParser({ breaks: true })
const countOf = (text: string, part: string) => text.split(part).length - 1

test('a long paragraph is cut into runs that stand for themselves', () => {
  // 300 lines of 43 characters come to about 12,900, well above the 4,000 from which a paragraph
  // is cut.
  const html = parser.render('**bold words** and [a *link*](https://e.x)\n'.repeat(300))
  const [start, ...runs] = splitPieces(html)
  expect(start).toBe('<p>')
  expect(runs.length).toBeGreaterThan(5)
  for (const tag of ['strong', 'em', 'a'])
    for (const run of runs) expect(countOf(run, `</${tag}>`)).toBe(countOf(run, `<${tag}`))
  // "p>" would match the closing tag too, which a marked paragraph replaces with a line end.
  expect(runs.join('')).not.toContain('p>')
  expect(countOf(withoutPieces(html), '<br')).toBe(299)
})

test.each([
  ['a short one', 'some **bold** words\n'],
  ['one in a list', `- ${'some **bold** words '.repeat(300)}`],
  ['one with raw tags', `<b>${'some **bold** words '.repeat(300)}</b>`],
])('%s stays whole', (_, source) => {
  // A list is still cut before its items, so the filter leaves out the piece that holds only its
  // opening tag.
  const paragraphs = splitPieces(parser.render(source)).filter((html) => html.includes('bold'))
  expect(paragraphs).toHaveLength(1)
})
