import { expect, test } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { setAuthEntry } from './authStore'
import { getLoggedUserId } from './signedIn'

installShell(createFakeShell().shell)

test.each([
  [{ UserId: 123, user_id: 'u-9' }, '123'],
  [{ user_id: 'u-9' }, 'u-9'],
  [{}, ''],
])('logs name the user of %j %j', (record, id) => {
  setAuthEntry('qf_userInfo', record)
  expect(getLoggedUserId()).toBe(id)
})
