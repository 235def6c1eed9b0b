/*
 * Texts take the whole way from source to HTML here: they are prepared, parsed and unsealed, then
 * compared as one paragraph. The first test checks which addresses become links and how they are
 * written; the others feed in long or unclosed input, which must not slow the patterns down.
 */
import { expect, test } from 'vitest'
import { answerParser } from '../testing/answerParser'
import { processSourceData } from './processSourceData'
import { unsealAll } from './sealedText'

const parser = answerParser()
/**
 * Unsealing comes last, since a formula must still be sealed while the parser reads it.
 */
const render = (text: string) => unsealAll(parser.render(processSourceData(text)).trim())
const link = (url: string, text = url) => `<a href="${url}">${text}</a>`

test.each([
  ['[a](www.example.com)', link('http://www.example.com', 'a')],
  ['[a](sandbox:/workspace/a)', link('/workspace/a', 'a')],
  ['见www.example.com/a。', `见${link('http://www.example.com/a', 'www.example.com/a')}。`],
  [
    '看https://a.test看，www.a.test看',
    `看${link('https://a.test')}看，${link('http://www.a.test', 'www.a.test')}看`,
  ],
  ['写信给me@a.test吧', `写信给${link('mailto:me@a.test', 'me@a.test')}吧`],
  ['https://a.test/设计', link('https://a.test/%E8%AE%BE%E8%AE%A1', 'https://a.test/设计')],
  ['<https://a.test/x> first', `${link('https://a.test/x')} first`],
  ['<me@a.test> first', `${link('mailto:me@a.test', 'me@a.test')} first`],
  ['me@a.test', link('mailto:me@a.test', 'me@a.test')],
  ['https://a.test/w_\\(x\\) end', `${link('https://a.test/w_(x)')} end`],
  ['[t](https://a.test/w_\\(x\\))', link('https://a.test/w_(x)', 't')],
  ['https://a.test，\\(x\\)', `${link('https://a.test')}，\\(x\\)`],
  ['notes.md, run.sh, user.id, www.com', 'notes.md, run.sh, user.id, www.com'],
  ['[t](/a/my plan (2).docx)', link('/a/my%20plan%20(2).docx', 't')],
  ['[t](a.md "v1 x.y")', '<a href="a.md" title="v1 x.y">t</a>'],
  ['[t](as above)', '[t](as above)'],
  ['<unknown> tag', '&lt;unknown&gt; tag'],
])('addresses of %s', (text, html) => expect(render(text)).toBe(`<p>${html}</p>`))

test('data that an agent writes out is read at once, and links beside it stay', () => {
  // 330,000 characters without a blank in between.
  const data = 'iVBORw0KGgo'.repeat(30_000)
  const html = render(`${data} www.example.com`)
  expect(html).toContain(link('http://www.example.com', 'www.example.com'))
})

// The first text opens 2,000 links and closes none; the second puts 3,000 link openings and 9,000
// quotes between two dollar signs.
test.each([
  `${'[a](http://x((((('.repeat(200)}\n`.repeat(10),
  `$${'[]('.repeat(3_000)}${"'".repeat(9_000)}$`,
])('signs that nothing closes take little time: %.20s', (text) => {
  // Of the processor, since a busy machine leaves a test waiting.
  const started = process.cpuUsage()
  render(text)
  // The value is the difference from the start in microseconds, so the limit is five seconds.
  expect(process.cpuUsage(started).user).toBeLessThan(5_000_000)
})
