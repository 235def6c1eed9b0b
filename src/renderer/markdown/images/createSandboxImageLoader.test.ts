/*
 * Drives the loader with a clock that moves only when the loader sleeps or a test sets it, so
 * minutes pass at once. The cases cover the retries, the memory of missing files and the sharing
 * of a read.
 */
import { expect, test, vi } from 'vitest'
import { createSandboxImageLoader } from './createSandboxImageLoader'

const IMAGE = { base64: 'AA==', size: 1 }
const failure = (code: string) => Object.assign(new Error(code), { code })

function createLoader(readFileBinary: () => Promise<typeof IMAGE | null>) {
  const clock = { time: 0 }
  const loader = createSandboxImageLoader({
    readFileBinary,
    now: () => clock.time,
    sleep: async (ms) => void (clock.time += ms),
  })
  return { load: () => loader.load('/workspace/a.png', 'task'), clock }
}

test('a sandbox that is still starting is asked again for twelve seconds', async () => {
  const read = vi.fn().mockRejectedValue(failure('NOT_READY'))
  const { load, clock } = createLoader(read)
  expect(await load()).toBeNull()
  // Reads fall at 0, 2, 4 and so on up to 12 seconds: seven. An eighth would come after the
  // deadline.
  expect([read.mock.calls.length, clock.time]).toEqual([7, 12_000])
  // Giving up on a starting sandbox isn't remembered, so the next load reads at once.
  read.mockResolvedValue(IMAGE)
  expect(await load()).toBe(IMAGE)
})

test('a missing file is looked for again only after a minute', async () => {
  const read = vi.fn().mockRejectedValue(failure('NOT_FOUND'))
  const { load, clock } = createLoader(read)
  await load()
  clock.time = 59_999
  expect(await load()).toBeNull()
  expect(read).toHaveBeenCalledTimes(1)
  // The wait ends at exactly 60 seconds, since the loader compares with less than.
  clock.time = 60_000
  read.mockResolvedValue(IMAGE)
  expect(await load()).toBe(IMAGE)
})

test('whoever asks meanwhile gets the same answer; an empty file is no picture', async () => {
  const read = vi.fn(async () => ({ base64: '', size: 0 }))
  const { load } = createLoader(read)
  expect(await Promise.all([load(), load()])).toEqual([null, null])
  expect(read).toHaveBeenCalledTimes(1)
})
