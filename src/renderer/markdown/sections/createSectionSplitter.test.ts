/*
 * Two growing lists of parts go through one splitter, which remembers its last sections, so the
 * order of the calls matters.
 */
import { expect, test } from 'vitest'
import { describePart } from '../parser/parseBlocks'
import { createSectionSplitter } from './createSectionSplitter'

const paragraphs = (count: number) => Array.from({ length: count }, (_, n) => `<p>${n}</p>`)

test('a finished section stays the same while the text grows, and none begins below a heading', () => {
  const split = createSectionSplitter()
  const read = (texts: string[]) => split(texts.map(describePart))
  // Of 43 parts, the one at 40 follows the heading, so the seam moves to 41.
  const texts = [...paragraphs(39), '<h2>Title</h2>', ...paragraphs(3)]
  const [first] = read(texts)
  expect(first).toHaveLength(41)
  const grown = read([...texts, ...paragraphs(60)])
  // 103 parts: seams at 41 and 81 leave 22.
  expect(grown.map((section) => section.length)).toEqual([41, 40, 22])
  expect(grown[0]).toBe(first)
  expect(read([])).toEqual([])
})
