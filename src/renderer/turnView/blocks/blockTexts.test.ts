/*
 * Checks how two blocks prepare their texts: plan steps are put in order, and answers are matched
 * to questions.
 */
import { expect, test } from 'vitest'
import type { AskUserBlockRecord, PlanEntry } from '../../conversation/chatTurn'
import { answeredItems } from './askUserAnswers'
import { sortedEntries } from './planEntries'

test('steps go by chapter, those without one last', () => {
  // The chapter numbers 3, 1 and 2 are found despite case, double spaces and language. The two
  // steps without one keep their order.
  const steps = ['Chapter 3', 'chapter  1: go', 'Look around', '写章节 2', 'Then rest']
  const entries = steps.map((content): PlanEntry => ({ content, priority: '', status: 'pending' }))
  const sorted = sortedEntries(entries).map(({ content }) => content)
  expect(sorted).toEqual(['chapter  1: go', '写章节 2', 'Chapter 3', 'Look around', 'Then rest'])
})

const question: AskUserBlockRecord = {
  id: 'ask',
  type: 'ask_user',
  createdAt: 0,
  status: 'answered',
  question: 'Which?',
  answer: 'Both',
}
const schema = {
  questions: [
    { id: 'a', question: 'Colours?' },
    { id: 'b', question: '', header: 'Size' },
  ],
}

test('answers stand under their questions, and as they came when there are no single ones', () => {
  // The empty line between red and blue is dropped. Question b has no text, so its header stands
  // in, and no answer, so it gets 'none'.
  expect(answeredItems({ ...question, schema, answers: { a: 'red\n\nblue' } }, 'none')).toEqual([
    { question: 'Colours?', answer: 'red / blue' },
    { question: 'Size', answer: 'none' },
  ])
  const whole = [{ question: 'Which?', answer: 'Both' }]
  expect(answeredItems(question, 'none')).toEqual(whole)
  // Empty answers count as missing ones, even with a schema.
  expect(answeredItems({ ...question, schema, answers: {} }, 'none')).toEqual(whole)
})
