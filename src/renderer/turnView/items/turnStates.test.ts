/*
 * Sends blocks through toRenderItems before judging the turn, so the expected states also depend
 * on how steps are folded.
 */
import { expect, test } from 'vitest'
import type { ChatTurn, TurnBlock } from '../../conversation/chatTurn'
import { text, thinking, toolCall } from '../testing/turns'
import { toRenderItems } from './renderItems'
import { turnStates } from './turnStates'

/**
 * A finished call is folded, and a fold is content but no answer, so a turn cut off at work is
 * finished but not truncated. Finished thoughts are folded as well and make a turn finished, while
 * a thought that stands alone would not.
 */
const CASES: [
  name: string,
  turn: Pick<ChatTurn, 'status' | 'stopReason'>,
  blocks: TurnBlock[],
  states: string[],
][] = [
  ['that just began', { status: 'streaming' }, [text('')], ['isLoading']],
  [
    'whose model is asked once more without its pictures',
    { status: 'streaming' },
    [{ id: 'n', type: 'notice', notice: 'pictures_left_out', createdAt: 0 }],
    ['isLoading'],
  ],
  ['with its first words', { status: 'streaming' }, [text('Hi')], []],
  ['without an answer', { status: 'cancelled', stopReason: 'cancelled' }, [], ['isCancelled']],
  ['without room for an answer', { status: 'completed', stopReason: 'max_tokens' }, [], []],
  [
    'that was cut off',
    { status: 'completed', stopReason: 'max_tokens' },
    [text('Half')],
    ['isTruncated', 'isFinished'],
  ],
  [
    'cut off at work',
    { status: 'completed', stopReason: 'max_tokens' },
    [toolCall('a')],
    ['isFinished'],
  ],
  [
    'stopped after a hundred calls',
    { status: 'completed', stopReason: 'max_turn_requests' },
    [toolCall('a')],
    ['isOutOfCalls', 'isFinished'],
  ],
  ['that only thought', { status: 'completed' }, [thinking('Hm')], ['isFinished']],
]

test.each(CASES)('a turn %s', (_, turn, blocks, expected) => {
  const states = Object.entries(turnStates(turn, toRenderItems(blocks)))
  // The names come in the order in which turnStates returns them, so the expected ones must follow
  // it: isTruncated before isFinished.
  expect(states.filter(([, holds]) => holds).map(([name]) => name)).toEqual(expected)
})
