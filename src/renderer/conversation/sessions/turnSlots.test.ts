/*
 * Checks the limit of five, the renewal of a held slot and the expiry by passing times in by hand.
 */
import { expect, test } from 'vitest'
import { createTurnSlots, SLOT_TTL_MS } from './turnSlots'

test('five tasks run at once, and those that run may go on', () => {
  const slots = createTurnSlots()
  const taken = ['a', 'b', 'c', 'd', 'e', 'f'].map((task) => slots.tryAcquire(task))
  expect(taken).toEqual([true, true, true, true, true, false])
  expect([slots.tryAcquire('a'), slots.canAcquire('f'), slots.remaining()]).toEqual([
    true,
    false,
    0,
  ])
  // An empty id passes even when all slots are taken, and occupies none.
  expect(slots.tryAcquire('')).toBe(true)
  slots.release('unknown')
  slots.release('b')
  expect(slots.tryAcquire('f')).toBe(true)
  slots.releaseAll()
  expect(slots.remaining()).toBe(5)
})

test('a slot that nobody gives back runs out, counted from when it was last taken', () => {
  const slots = createTurnSlots()
  slots.tryAcquire('old', 0)
  slots.tryAcquire('renewed', 0)
  slots.tryAcquire('renewed', 1_000)
  expect(slots.activeCount(SLOT_TTL_MS)).toBe(2)
  // Age must exceed the limit: `old` is one millisecond over, `renewed` is 1,799,001 ms old.
  expect(slots.activeCount(SLOT_TTL_MS + 1)).toBe(1)
  expect(slots.activeCount(SLOT_TTL_MS + 1_001)).toBe(0)
})
