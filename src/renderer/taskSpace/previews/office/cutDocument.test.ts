import { expect, test } from 'vitest'
import { cutDocument } from './cutDocument'

const HEAD = '<?xml version="1.0"?><w:document xmlns:w="w"><w:body>'
const paragraph = (number: number, more = '') =>
  `<w:p w:note="a > b">${more}<w:r><w:t>${number}</w:t></w:r><w:br/></w:p>`
const section = (width: number) =>
  `<w:sectPr><w:titlePg/><w:pgSz w:w="${width}"/><w:sectPrChange><w:sectPr/></w:sectPrChange></w:sectPr>`

const numbersIn = (part: string) => [...part.matchAll(/<w:t>(\d+)/g)].map((found) => found[1])
const widthsIn = (part: string) => [...part.matchAll(/w:w="(\d+)"/g)].map((found) => found[1])

test('a long document is cut between its paragraphs, each part with the page that holds there', () => {
  const blocks = Array.from({ length: 9_000 }, (_, number) =>
    paragraph(number, number === 4_000 ? `<w:pPr>${section(1)}</w:pPr>` : ''),
  )
  blocks[10] = `<w:tbl><w:tr><w:tc>${blocks[10]}</w:tc></w:tr></w:tbl>`
  const parts = [...cutDocument(`${HEAD}${blocks.join('')}${section(2)}</w:body></w:document>`)]
  expect(parts.length).toBeGreaterThan(5)
  expect(parts.flatMap(numbersIn)).toEqual(blocks.map((_, number) => String(number)))
  const widths = parts.map(widthsIn)
  expect(widths[0]).toEqual(['1'])
  expect(widths.at(-1)).toEqual(['2'])
  expect(widths.filter((one) => one.length === 2)).toEqual([['1', '2']])
  for (const part of parts) expect(part.startsWith(HEAD)).toBe(true)
  for (const part of parts) expect(part.endsWith('</w:sectPr></w:body></w:document>')).toBe(true)
})

test.each([
  ['short', `${HEAD}${paragraph(1)}</w:body></w:document>`],
  ['of another kind', `<w:glossary>${paragraph(1).repeat(9_000)}</w:glossary>`],
  ['broken', `${HEAD}${'<w:p a="'.repeat(30_000)}`],
])('a document that is %s stays whole', (_, markup) => {
  expect([...cutDocument(markup)]).toEqual([markup])
})
