/*
 * Stores one key in a fresh home, then holds the secret store shut to show that `keysForRuntime`
 * answers empty in time and calls back once later.
 */
import { expect, test, vi } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

test('a runtime starts without keys that a locked store holds back, and gets them once it opens', async () => {
  const { shell } = await startInFreshHome()
  const { getCustomModelVault, keysForRuntime } = await import('./keyVault')
  const keys = { CORVALE_MODEL_MINE_API_KEY: 'sk-secret' }
  await getCustomModelVault().set('CORVALE_MODEL_MINE_API_KEY', 'sk-secret')
  const onLate = vi.fn()
  expect(await keysForRuntime(onLate)).toEqual(keys)

  let unlock = () => {}
  const locked = new Promise<void>((resolve) => (unlock = resolve))
  vi.spyOn(shell.secrets, 'isAvailable').mockReturnValue(locked.then(() => true))
  // A patience of 1 ms runs out while `locked` is still pending, so the callback can't have come
  // yet.
  expect(await keysForRuntime(onLate, 1)).toEqual({})
  expect(onLate).not.toHaveBeenCalled()
  unlock()
  await vi.waitFor(() => expect(onLate).toHaveBeenCalledTimes(1))
  expect(await keysForRuntime(onLate)).toEqual(keys)
})
