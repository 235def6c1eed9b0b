/*
 * Checks the parts of the checkpoint code that need no backend: building the version list,
 * classifying errors and reading the recreate reply. Plain objects go in, so nothing is mocked.
 */
import { expect, test } from 'vitest'
import { toVersions } from './listCheckpoints'
import { isTimeoutError, isUnsupportedError } from './recreateErrors'
import { toRecreateOutcome } from './recreateOutcome'

test('usable checkpoints are listed once, the newest first', () => {
  // The failed 'a' doesn't block the usable 'a' after it, while the second 'b' is ignored despite
  // its later date. 'b' at 1700000001000 ms is one second newer than 'a' at 1700000000 s, and the
  // undated item goes last.
  const items = [
    { checkpoint_id: 'undated' },
    { checkpoint_id: 'a', status: 'FAILED' },
    { checkpointId: 'a', status: 'available', createdAt: '1700000000' },
    { checkpoint_id: 'backup', type: 'backup' },
    { checkpoint_id: 'b', created_at: 1700000001000 },
    { checkpoint_id: 'b', created_at: '1800000000' },
    null,
  ]
  expect(toVersions(items).map(({ checkpointId }) => checkpointId)).toEqual(['b', 'a', 'undated'])
})

// A message that names a sandbox or session outweighs the 404, and a bare string isn't examined at
// all.
test.each([
  [{ status: 404, message: '请求失败（404）' }, true],
  [{ status: 404, message: '沙箱不存在' }, false],
  [{ code: 404, message: 'Session not found' }, false],
  [{ message: 'route not found' }, true],
  ['404', false],
])('%j means that there are no checkpoints at all: %s', (error, isUnsupported) => {
  expect(isUnsupportedError(error)).toBe(isUnsupported)
})

test('a request that ran out of time leaves the rollback in doubt', () => {
  expect(isTimeoutError({ message: 'net.request timeout after 15000ms' })).toBe(true)
  expect(isTimeoutError({ code: 'ETIMEDOUT' })).toBe(true)
  expect(isTimeoutError({ message: '系统错误' })).toBe(false)
})

// The first reply has no restore time and falls back to the checkpoint's '5'. The last has no
// action, so it counts as recreated and its skills as lost, whatever skills_lost says.
test.each([
  [{ action: 'restored', checkpoint_created_at: '5' }, 'RESTORED', false, '5'],
  [{ action: 'RESTORED', skillsLost: true, restoredAt: '6' }, 'RESTORED', true, '6'],
  [{ skills_lost: false }, 'RECREATED', true, ''],
])('the reply %j is read as %s', (reply, action, skillsLost, restoredAt) => {
  expect(toRecreateOutcome(reply)).toMatchObject({ action, skillsLost, restoredAt })
})
