// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { describePart } from '../parser/parseBlocks'
import { gatherSuggestions } from './gatherSuggestions'

/**
 * The flag that makes a part count as holding a suggestion is read from its HTML, so the markup
 * here must have the exact href.
 */
const partsOf = (blocks: string[]) => blocks.map(describePart)
const link = (text: string) => `<a href="suggest">${text}</a>`

test('suggestions come together, and what only held or announced them goes', () => {
  const blocks = [
    '<p>An answer with a <a href="https://example.com">link</a>.</p>',
    '<p>想深入？→</p>',
    `<ul><li>A point</li><li><p>${link('One?')}</p></li></ul>`,
    `<p>${link('Two?')}<br>${link('<b>Three</b>?')}</p>`,
    '<p>The end</p>',
  ]
  const { parts, questions, at } = gatherSuggestions(partsOf(blocks))
  // Emptied parts stay as empty strings, so the positions of the others don't shift.
  const rest = [blocks[0], '', '<ul><li>A point</li></ul>', '', blocks[4]]
  expect(parts.map(({ html }) => html)).toEqual(rest)
  expect(questions).toEqual(['One?', 'Two?', 'Three?'])
  // The lead-in at 1 holds no link, so the first part that counts is the list at 2.
  expect(at).toBe(2)
})

test('a text without suggestions keeps every word', () => {
  // The lead-in survives here, because without any suggestion the parts are returned before
  // anything is removed.
  const parts = partsOf(['<p>想深入？→</p>', '<p>suggest</p>'])
  expect(gatherSuggestions(parts)).toEqual({ parts, questions: [], at: -1 })
})
