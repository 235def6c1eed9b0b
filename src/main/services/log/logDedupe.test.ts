/*
 * Drives the dedupe with explicit times instead of the clock, to check the window, the key and the
 * clearing of old entries.
 */
import { expect, it } from 'vitest'
import { createLogDedupe } from './logDedupe'

it('writes the first of like lines in a minute and counts the others on the next', () => {
  const { decide } = createLogDedupe()
  const say = (seconds: number) => decide('warn', [`[Task] done in ${seconds} ms`], seconds * 1000)
  expect(say(0)).toEqual({ keep: true, foldedBefore: 0 })
  for (const seconds of [1, 20, 40, 59]) expect(say(seconds).keep).toBe(false)
  expect(say(61)).toEqual({ keep: true, foldedBefore: 4 })
  expect(say(62).keep).toBe(false)
})

it.each([
  ['another level', 'info', ['[Task] failed']],
  ['another text', 'warn', ['[Task] failed', { id: 'b' }]],
] as const)('keeps a line of %s', (_, level, data) => {
  const { decide } = createLogDedupe()
  decide('warn', ['[Task] failed'], 0)
  expect(decide(level, [...data], 1).keep).toBe(true)
})

it('forgets lines that stopped repeating, so that the memory stays small', () => {
  const { decide } = createLogDedupe(10)
  // Numbers are replaced in the key, so the names need letters to differ: 15 becomes 'bf'.
  const name = (index: number) => [...String(index)].map((digit) => 'abcdefghij'[+digit]).join('')
  // Makes 2002 entries, just past the 2000 above which old ones are cleared.
  for (let index = 0; index <= 2001; index++) decide('info', [name(index)], 0)
  decide('info', [name(5)], 1)
  // At 20 the window of 10 is over for every earlier entry, so this new line clears them, along
  // with the one repeat counted for name 5.
  decide('info', ['later'], 20)
  // Its count went with it.
  expect(decide('info', [name(5)], 21)).toEqual({ keep: true, foldedBefore: 0 })
})
