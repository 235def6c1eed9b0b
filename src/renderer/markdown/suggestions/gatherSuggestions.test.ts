// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { gatherSuggestions } from './gatherSuggestions'

const link = (text: string) => `<a href="suggest">${text}</a>`

test('suggestions come together, and what only held or announced them goes', () => {
  const blocks = [
    '<p>An answer with a <a href="https://example.com">link</a>.</p>',
    '<p>想深入？→</p>',
    `<ul><li>A point</li><li><p>${link('One?')}</p></li></ul>`,
    `<p>${link('Two?')}<br>${link('<b>Three</b>?')}</p>`,
    '<p>The end</p>',
  ]
  expect(gatherSuggestions(blocks)).toEqual({
    blocks: [blocks[0], '', '<ul><li>A point</li></ul>', '', blocks[4]],
    questions: ['One?', 'Two?', 'Three?'],
    at: 2,
  })
})

test('a text without suggestions keeps every word', () => {
  const blocks = ['<p>想深入？→</p>', '<p>suggest</p>']
  expect(gatherSuggestions(blocks)).toEqual({ blocks, questions: [], at: -1 })
})
