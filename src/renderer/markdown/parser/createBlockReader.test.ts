import { expect, test } from 'vitest'
import { createBlockReader } from './createBlockReader'
import { createMarkdownIt } from './createMarkdownIt'
import { parseBlocks } from './parseBlocks'
import { processSourceData } from './processSourceData'

const TEXT = `# Title with $5
First *line*
second line

- one

  more of one
- two

Term

: Definition

\`\`\`js
const a = 1

~~~ not the end
\`\`\`

| a | b |
|---|---|
| 1 | 2 |

Last words[^note] in [a book][ref].

[^note]: A note.
[ref]: https://example.com
`

const parser = createMarkdownIt({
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
})
const readSources: string[] = []
function createReader() {
  const read = createBlockReader((source) => {
    readSources.push(source)
    return parseBlocks(source, parser, processSourceData)
  })
  return (source: string, isGrowing: boolean) => read(source, isGrowing).map(({ html }) => html)
}

test('a text that arrives in pieces ends as the same text read at once', () => {
  const whole = createReader()(TEXT, false)
  expect(whole.join('')).toBe(parser.render(TEXT))

  const read = createReader()
  for (let length = 1; length < TEXT.length; length++) read(TEXT.slice(0, length), true)
  const growing = read(TEXT, true)
  expect(growing.slice(0, 5)).toEqual(whole.slice(0, 5))
  expect(read(TEXT, false)).toEqual(whole)
})

test('finished blocks are not read again, unless the text before them changes', () => {
  const paragraphs = Array.from({ length: 50 }, (_, index) => `Paragraph ${index}\n\n`)
  const read = createReader()
  paragraphs.forEach((_, index) => read(paragraphs.slice(0, index + 1).join(''), true))
  expect(readSources.at(-1)!.length).toBeLessThan(60)
  expect(read(`Changed ${paragraphs.join('')}`, true)).toHaveLength(50)
})
