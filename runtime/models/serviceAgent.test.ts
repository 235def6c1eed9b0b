/*
 * Checks that effortOf takes medium first, else the lowest level offered, ignoring off and the
 * order of keys.
 */
import { expect, test } from 'vitest'
import { effortOf } from './serviceAgent'

test.each([
  [{ off: null, low: '1', medium: 'two', high: '3' }, 'two'],
  [{ max: '4', high: '3', off: '0' }, '3'],
  [false, undefined],
  [undefined, undefined],
] as const)('a model with the levels %j thinks by %s', (reasoningEfforts, expected) => {
  expect(effortOf({ id: 'm', reasoningEfforts })).toBe(expected)
})
