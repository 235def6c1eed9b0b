/*
 * Passes one ENOSPC error through both rethrow functions and expects the same readable message
 * from each.
 */
import { expect, test } from 'vitest'
import { rethrowFriendly, rethrowLocalService } from './failures'

test('a full disk is named as what it is, wherever the task runs', () => {
  const cause = new Error('ENOSPC: no space left on device, write')
  for (const rethrow of [rethrowFriendly, rethrowLocalService])
    expect(() => rethrow(cause)).toThrow('磁盘空间不足，请清理后重试')
})
