/*
 * Runs lists of blocks through toRenderItems and compares a short form of what would be drawn: a
 * string for a block on its own, an array for a fold. The table covers the steps together, so a
 * row may rest on removing repeats, on hiding nested or raw texts, or on folding. The last test
 * looks at identity instead, which keepSameItems has to preserve from one run to the next.
 */
import { expect, test } from 'vitest'
import type { TurnBlock } from '../../conversation/chatTurn'
import { text, thinking, toolCall } from '../testing/turns'
import { keepSameItems, toRenderItems } from './renderItems'

const LONG = 'This sentence has more than twenty signs.'
/**
 * Has to count both as a raw failure and as a context length error, or visibleBlocks would not
 * hide it.
 */
const TOO_LONG = '400 input length too long: 200000 > 128000'
/**
 * Ties a block to the call whose toolCallId is 'call'; without such a call in the list the block
 * would count as top level.
 */
const inner = { parentToolUseId: 'call' }
const error: TurnBlock = { id: 'e', type: 'error', createdAt: 0, message: 'Failed' }

const drawn = (blocks: TurnBlock[]) =>
  toRenderItems(blocks).map((item) => {
    const parts = item.kind === 'block' ? [item.block] : item.blocks
    // A block with neither content nor title, such as the error, shows as its type.
    const words = parts.map((part) =>
      'content' in part ? part.content : 'title' in part ? part.title : part.type,
    )
    return item.kind === 'block' ? words[0] : words
  })

/**
 * The last row shows where folds end: 'done' is folded, the running call and the svg drawing stand
 * alone, and the html page opens a new fold because a single block came before it.
 */
const CASES: [name: string, blocks: TurnBlock[], shown: unknown[]][] = [
  [
    'a call that was reported again, at its newest place',
    [toolCall('old', { toolCallId: 'a' }), text('Hi'), toolCall('new', { toolCallId: 'a' })],
    ['Hi', ['new']],
  ],
  [
    'calls without an id, each of them',
    [toolCall('one', { toolCallId: '' }), toolCall('two', { toolCallId: '' })],
    [['one', 'two']],
  ],
  ['a text that was interrupted', [text('Half \n\nInterrupted by user  ')], ['Half']],
  ['no mark alone', [text('Interrupted by user')], []],
  [
    'a repeated text once',
    [text(`${LONG} And more.`), toolCall('a'), text(LONG)],
    [LONG + ' And more.', ['a']],
  ],
  ['short texts as often as they were said', [text('Done.'), text('Done.')], ['Done.', 'Done.']],
  [
    'a text that goes on from an earlier one',
    [text(LONG), text(`${LONG} More`)],
    [LONG, `${LONG} More`],
  ],
  [
    'a repetition that is still written',
    [text(LONG), text(LONG, { isStreaming: true })],
    [LONG, LONG],
  ],
  ['the raw text of an error when there is nothing else', [text(TOO_LONG)], [TOO_LONG]],
  ['no raw text of an error beside work', [toolCall('a'), text(TOO_LONG)], [['a']]],
  [
    'an answer that speaks of that error',
    [toolCall('a'), text(`"400 input length too long" means that the conversation is too long.`)],
    [['a'], '"400 input length too long" means that the conversation is too long.'],
  ],
  [
    'what a sub-agent wrote only while its caller says nothing',
    [toolCall('task', { toolCallId: 'call' }), text('inner', inner), thinking('hidden', inner)],
    [['task'], 'inner'],
  ],
  [
    'no sub-agent beside the caller',
    [toolCall('task', { toolCallId: 'call' }), text('inner', inner), text('outer')],
    [['task'], 'outer'],
  ],
  [
    'running and failed calls, drawings and current thoughts in view',
    [
      thinking('done'),
      toolCall('running', { status: 'in_progress' }),
      toolCall('chart', { widget: { title: '', widgetCode: '<svg/>', renderMode: 'svg' } }),
      toolCall('page', { widget: { title: '', widgetCode: '<p/>', renderMode: 'html' } }),
      error,
      thinking('now', { isStreaming: true }),
    ],
    [['done'], 'running', 'chart', ['page'], 'error', 'now'],
  ],
]

test.each(CASES)('a turn shows %s', (_, blocks, shown) => expect(drawn(blocks)).toEqual(shown))

test('items stay the same while a text grows, and folds keep their name while they grow', () => {
  const blocks = [thinking('a'), text('b', { isStreaming: true })]
  const items = toRenderItems(blocks)
  // Expects the very same array, not an equal one, since no item changed.
  expect(keepSameItems(toRenderItems(blocks), items)).toBe(items)

  // The new call joins the fold of 'a', so the text stays at index 1, where keepSameItems looks
  // for it.
  const longer = keepSameItems(toRenderItems([blocks[0]!, toolCall('c'), blocks[1]!]), items)
  expect(longer[0]).not.toBe(items[0])
  expect(longer[0]!.id).toBe(items[0]!.id)
  expect(longer[1]).toBe(items[1])
})
