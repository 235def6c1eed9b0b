import { expect, test } from 'vitest'
import { createBlockReader } from './createBlockReader'
import { parseBlocks } from './parseBlocks'
import { processSourceData } from './processSourceData'
import { answerParser } from '../testing/answerParser'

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

const parser = answerParser()
const readSources: string[] = []
function createReader() {
  const read = createBlockReader((source) => {
    readSources.push(source)
    return parseBlocks(source, parser, processSourceData)
  })
  return (source: string, isGrowing: boolean) => read(source, isGrowing).map(({ html }) => html)
}

/** Each reaches across empty lines. */
const LONG_SPANS = [
  TEXT,
  'Before\n\n$$\na\n\n- b\n\n= c\n$$\n\nafter\n\nthe end',
  '<details>\n<summary>More</summary>\n\nSome *words*\n\n- one\n\n</details>\n\nafter\n\nthe end',
  'A drawing\n\n<svg width="9">\n\n  <g/>\n\n</svg>\n\nafter\n\nthe end',
  '- one\n\n  ```\n  a\n\n  b\n  ```\n\n- two\n\n````md\n```\n\n```\n````\n\nthe end',
  'It costs $5\n\nbut $x$ is free\n\n`$$` and $10\n\nthe end',
  'A claim^[Its source]\n\nanother^[Another source]\n\nafter\n\nthe end',
]

test.each(LONG_SPANS)(
  'a text that arrives in pieces ends as the same text read at once',
  (text) => {
    const read = createReader()
    for (let length = 1; length <= text.length; length++) read(text.slice(0, length), true)
    expect(read(text, false)).toEqual(createReader()(text, false))
  },
)

test('blocks together are what the parser makes of the whole text', () => {
  expect(createReader()(TEXT, false).join('')).toBe(parser.render(TEXT))
  expect(createReader()(LONG_SPANS[2]!, false)).toHaveLength(3)
})

test('finished blocks are not read again, unless the text before them changes', () => {
  const paragraphs = Array.from({ length: 50 }, (_, index) => `Paragraph ${index}\n\n`)
  const read = createReader()
  paragraphs.forEach((_, index) => read(paragraphs.slice(0, index + 1).join(''), true))
  expect(readSources.at(-1)!.length).toBeLessThan(60)
  expect(read(`Changed ${paragraphs.join('')}`, true)).toHaveLength(50)
})
