// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { UnsentMessage } from '../../../shared/hostServices'
import { dropMessage, keepMessage, saveMessage } from './keptMessages'

test('what the disk had no room for is there once it has some, as it was last', async () => {
  vi.useFakeTimers()
  const disk = new Map<string, string>()
  let isFull = true
  const chatCache = {
    async saveUnsentMessage(_: string, { id, prompt }: UnsentMessage & { prompt: string }) {
      // A full disk shows as an answer of false, not as a rejection.
      if (!isFull) disk.set(id, prompt)
      return !isFull
    },
    removeUnsentMessage: async (_: string, id: string) => void disk.delete(id),
  }
  Object.assign(window, { api: { chatCache } })
  // The prompt doubles as the id, so the later text of "b" is saved under the same id "b".
  const keep = (prompt: string) => keepMessage('task', { id: prompt, prompt, attachments: [] })
  await keep('a')
  await saveMessage('task', { ...(await keep('b')), prompt: 'b, which failed' })
  await keep('c')
  await dropMessage('task', 'c')
  await vi.advanceTimersByTimeAsync(20_000)
  isFull = false
  await vi.advanceTimersByTimeAsync(20_000)
  // A Map lists its keys in the order in which they were first set, so this checks the order of
  // writing too. "c" was dropped while the disk was full and must not turn up.
  expect([...disk.values()]).toEqual(['a', 'b, which failed'])
})
