/*
 * Checks how an agent's text becomes the input for a saved card, with turns cut down to a source,
 * an expert and a stage.
 */
import { expect, test } from 'vitest'
import type { ChatTurn } from '../../conversation/chatTurn'
import { cardOfBlock } from './cardOfBlock'

/**
 * Without an argument the source is undefined, which cardOfBlock takes as a critique.
 */
const turn = (cardSource?: 'critique' | 'question') =>
  ({ cardSource, expertId: '7', cardStage: 'define' }) as ChatTurn

test.each([
  ['a bold title ends what stood before it', 'Intro\n**Colour**\nIt glows.', 'Colour', 'It glows.'],
  ['a heading', '## Layout\nIt breathes.', 'Layout', 'It breathes.'],
  ['no title at all', 'Just words.', '', 'Just words.'],
  [
    'two titles, and words behind the card',
    '**1. Colour**\nWarm.\n\n**2. Form**\nSoft.\n\nShall I go on?',
    '1. Colour',
    'Warm.\n\n**2. Form**\nSoft.',
  ],
])('a review with %s', (_, text, title, content) => {
  // toMatchObject ignores further fields, so the second spelling of a field, such as expert_id,
  // needs no mention.
  expect(cardOfBlock(turn(), text, 'Ann')).toMatchObject({
    kind: 'critique',
    card_source: 'critique',
    title,
    content,
    expert_name: 'Ann',
    expertId: '7',
    card_stage: 'define',
  })
})

test('a question card holds each question with its insight', () => {
  const text = 'Intro\n**1. Who?**\n\nNobody asks.\n\n**2. Where?**\n\nAt home.\n\nAnything else?'
  const card = cardOfBlock(turn('question'), text, 'Ann')
  expect(card.title).toBe('Who?')
  expect(card.question_items).toMatchObject([
    { title: 'Who?', insight: 'Nobody asks.' },
    { title: 'Where?', insight: 'At home.' },
  ])
  // The tail is cut before the questions are read, so it is missing from the content too, which
  // otherwise keeps the text whole.
  expect(card.content).not.toContain('Anything else')
  // When no question is found the key has to be absent, not just empty.
  expect(cardOfBlock(turn('question'), 'Only words', '')).not.toHaveProperty('questionItems')
})
