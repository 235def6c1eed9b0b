/*
 * Checks that a failed opening is forgotten while a successful one is shared.
 */
import { openDB } from 'idb'
import { expect, test, vi } from 'vitest'
import { createDatabase } from './createDatabase'

vi.mock('idb')

test('a database that could not be opened is opened for whoever needs it next', async () => {
  const opened = {} as Awaited<ReturnType<typeof openDB>>
  vi.mocked(openDB).mockRejectedValueOnce(new Error('busy')).mockResolvedValue(opened)
  const open = createDatabase<{ runs: { key: string; value: string } }>('runs', 'runs')
  await expect(open()).rejects.toThrow('busy')
  expect(await open()).toBe(opened)
  await open()
  // The first call failed and the second succeeded; the third open() reuses the second's promise.
  expect(openDB).toHaveBeenCalledTimes(2)
})
