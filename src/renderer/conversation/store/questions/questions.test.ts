/*
 * Follows questions from the agent's call to the user's answer, mostly by playing frames into a
 * conversation and looking at the last block and the status of the turn. The answer parser is also
 * tested directly.
 */
import { expect, test } from 'vitest'
import type { AskUserBlockRecord } from '../../chatTurn'
import { blocksInShort, converse, frame, says, user } from '../testing/conversation'
import { parseAskAnswers } from './askAnswers'

/**
 * Uneven on purpose of coverage: one option has a value in place of a label, and the second
 * question has only a header.
 */
const QUESTIONS = [
  { id: 'q1', question: 'Style?', options: [{ label: 'Plain' }, { value: 'lively' }] },
  { id: 'q2', header: 'Size', options: [{ label: 'A3', description: 'large' }] },
]
const calls = (fields: object = { rawInput: { questions: QUESTIONS } }) =>
  frame('tool_call', { toolCallId: 'c1', title: 'Ask User', ...fields })
const update = (fields: object) => frame('tool_call_update', { toolCallId: 'c1', ...fields })
const request = (fields: object) => frame('_spindrel-ext/question', { toolCallId: 'r1', ...fields })

/**
 * The block is the last one after all given frames, so the question must not be followed by
 * anything else.
 */
function ask(...frames: ReturnType<typeof frame>[]) {
  const chat = converse()
  const turn = chat.startTurn('')
  chat.hear(...frames)
  return { ...chat, turn, block: turn.blocks.at(-1) as AskUserBlockRecord }
}

test('a tool call and the request for its answer are one question', () => {
  const { turn, block, hear } = ask(calls())
  expect(turn.status).toBe('waiting_user')
  expect(block).toMatchObject({
    question: 'Style?\nSize',
    commands: [{ name: 'Plain' }, { name: 'lively' }, { name: 'A3', description: 'large' }],
    schema: { questions: [{ id: 'q1' }, { id: 'q2', question: 'Size', header: 'Size' }] },
  })
  hear(request({ request: { questions: QUESTIONS } }), request({ request: {} }))
  expect(turn.blocks).toHaveLength(1)
  // The block has moved from c1 to the request's id. Its schema now holds the questions as the
  // request wrote them, since buildAskSchema would have turned the value 'lively' into a label;
  // the second, empty request took nothing away.
  expect(block).toMatchObject({ toolCallId: 'r1', schema: { questions: QUESTIONS } })
})

test('a request alone asks too, and settles the tool call that stands for it', () => {
  const { turn } = ask(
    says('Well'),
    frame('tool_call', { toolCallId: 'r1', title: 'ask' }),
    request({}),
  )
  // The plain call with the same id r1 is marked as completed and internal, and the question
  // stands in a block of its own.
  expect(blocksInShort(turn)).toEqual(['text Well', 'ask completed', '待确认... waiting'])
  expect(turn.blocks[1]).toMatchObject({ kind: 'internal' })
})

test.each([
  ['a list', JSON.stringify(QUESTIONS)],
  ['a record without its beginning', `questions":${JSON.stringify(QUESTIONS)}}`],
])('questions that stream as %s are read once they are whole', (_name, whole) => {
  const pieces = [whole.slice(0, 30), whole.slice(30, 60), whole.slice(60)]
  const told = pieces.map((piece) => update({ content: [{ content: { text: piece } }] }))
  // The first 60 characters aren't whole JSON, so there is no schema yet; the last piece completes
  // it and the buffer goes.
  const { block } = ask(calls({}), ...told.slice(0, 2))
  expect(block.schema).toBeUndefined()
  const { block: asked } = ask(calls({}), ...told)
  expect(asked.schema?.questions).toHaveLength(2)
  expect(asked).not.toHaveProperty('_rawInputBuffer')
})

// The two output texts are joined before they are read line by line. A completed call with only a
// space as output leaves the question waiting.
test.each([
  [{ status: 'completed', rawOutput: [{ text: 'q1 → Plain\n' }, { text: 'q2 → A3' }] }, 'answered'],
  [{ status: 'completed', rawOutput: [{ text: ' ' }] }, 'waiting'],
  [{ status: 'failed' }, 'skipped'],
])('the agent reports %j', (outcome, status) => {
  const { block, turn } = ask(calls(), update(outcome))
  expect(block.status).toBe(status)
  expect(turn.status).toBe(status === 'waiting' ? 'waiting_user' : 'streaming')
  if (status === 'answered') expect(block.answers).toEqual({ q1: 'Plain', q2: 'A3' })
})

// An exact id comes first, so q2 is not read as position 2. Otherwise digits at the end count from
// 0: x0 is q1, and x1 is q2, whose two answers are joined. Names that fit neither fill the
// unanswered questions in order, and C is left over.
test.each([
  ['names', 'q2 → B\nq1 → A', { q1: 'A', q2: 'B' }],
  ['positions', '- x0 => A\n- x1 => B\n- x1 => C', { q1: 'A', q2: 'B\nC' }],
  ['nothing but their order', 'a → A\nb → B\nc → C', { q1: 'A', q2: 'B' }],
  ['nothing at all', 'Whatever you like', {}],
])('answers belong to their questions by %s', (_name, text, expected) => {
  expect(
    parseAskAnswers(text, [
      { id: 'q1', question: '' },
      { id: 'q2', question: '' },
    ]),
  ).toEqual(expected)
})

test('answers without known questions keep their names', () => {
  expect(parseAskAnswers('a → 1\na → 2\nb → 3')).toEqual({ a: '1\n2', b: '3' })
})

test('an answer or a skip lets the turn go on, also an earlier one', () => {
  const { turn, block, answerAskUser, endTurn, startTurn, currentTurn } = ask(calls())
  endTurn('end_turn')
  startTurn('next')
  answerAskUser(block.id, 'Plain；A3', { q1: 'Plain', q2: 'A3' })
  expect(block).toMatchObject({ status: 'answered', answer: 'Plain；A3', answers: { q2: 'A3' } })
  // The answered turn becomes the current one again, although another was started after it.
  expect([turn.status, currentTurn.value === turn]).toEqual(['streaming', true])
})

// The wide semicolon separates the answers, which go to the questions in order, without the space
// around them. No new turn begins, and the text that follows goes into the same one.
test('a message that comes while a question waits is its answer', () => {
  const { turn, block, hear, turns } = ask(calls(), user('Plain； A3'))
  expect(block).toMatchObject({ status: 'answered', answers: { q1: 'Plain', q2: 'A3' } })
  hear(says('Good'))
  expect([turns.length, turn.status]).toEqual([1, 'streaming'])
})
