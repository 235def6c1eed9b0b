/*
 * Pins which description and way out the menu offers for each state of the local runtime.
 */
import { expect, test } from 'vitest'
import { describeLocalOption } from './localOption'

/**
 * The worst case, from which each row changes only what it names. toMatchObject compares just the
 * listed fields.
 */
const state = { available: false, recoverable: false, preparing: false, hasNoModel: true }

test.each([
  [{ available: true, hasNoModel: false }, { description: 'localDesc' }],
  [{ available: true }, { description: 'noLocalModel', action: 'settings' }],
  [{ recoverable: true, preparing: true }, { action: 'cloud' }],
  [{ recoverable: true }, { action: 'retry' }],
  [{}, { disabled: true, description: 'localUnavailable' }],
])('with %o the option of this machine offers %o', (change, option) =>
  expect(describeLocalOption({ ...state, ...change })).toMatchObject(option),
)
