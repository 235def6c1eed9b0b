/*
 * Checks how a stored label and a role number are weighed against each other.
 */
import { expect, test } from 'vitest'
import { resolveUserLabel } from './userLabel'

// An unknown label such as 'admin' leaves the decision to the role; 'none' becomes NaN, which
// matches no role.
test.each([
  [{ UserLabel: 'teacher' }, 'teacher'],
  [{ user_label: 'student', role_id: 2 }, 'student'],
  [{ user_label: 'admin', role_id: 2 }, 'teacher'],
  [{ role_id: '11' }, 'teacher'],
  [{ role_id: 21 }, 'student'],
  [{ role_id: 'none' }, 'student'],
  [null, 'student'],
])('%j is a %s', (record, label) => {
  expect(resolveUserLabel(record)).toBe(label)
})
