// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { markOfflineCache } from '../../tasks/offlineCacheState'
import { workspaceOf } from './taskWorkspace'

const listSandboxFiles = vi.fn()
const getDataEndpoint = vi.fn()
/** As the host answers while the sandbox can't be reached; a moment later it can. */
async function listTooEarly({ throwOnNotReady }: { throwOnNotReady?: boolean }) {
  getDataEndpoint.mockResolvedValue('https://sandbox.test')
  // listFiles passes throwOnNotReady, so this throws instead of returning an empty list that would
  // look like an empty workspace.
  if (throwOnNotReady) throw new Error('not ready')
  return []
}
const files = (...names: string[]) =>
  names.map((path) => ({ path: `/workspace/${path}`, size: '5' }))
/**
 * Null until a listing has been published. workspaceOf keeps its state from one test to the next,
 * so each test takes task ids of its own.
 */
const namesIn = (taskId: string) => {
  const { listing } = workspaceOf(taskId)
  return listing.value && [...listing.value.byKey.keys()]
}

beforeEach(() => {
  vi.useFakeTimers()
  Object.assign(window, {
    api: {
      sandbox: {
        listSandboxFiles,
        getDataEndpoint,
        getClockAhead: async () => 0,
      },
    },
  })
  listSandboxFiles.mockReset().mockResolvedValue([])
  getDataEndpoint.mockReset().mockResolvedValue('')
  localStorage.clear()
  vi.spyOn(console, 'warn').mockReturnValue()
})
afterEach(() => vi.useRealTimers())

test('an empty listing counts only when the sandbox could be reached', async () => {
  listSandboxFiles.mockImplementationOnce(listTooEarly)
  const { list } = workspaceOf('empty')
  expect(await list()).toBeNull()
  expect((await list())?.files).toEqual([])
  listSandboxFiles.mockRejectedValue(new Error('lost'))
  expect(await list()).toBeNull()
  // The failed call returned null but left the published listing alone, so the empty one from
  // before still stands.
  expect(namesIn('empty')).toEqual([])
})

test('a task shown from the cache asks nobody', async () => {
  markOfflineCache('offline', true)
  workspaceOf('offline').listSoon()
  await vi.runAllTimersAsync()
  // The timer did fire, but listFiles returns null for an offline task before it calls the host,
  // and listIn then sets no retry.
  expect(listSandboxFiles).not.toHaveBeenCalled()
})

test('a sandbox that wakes slowly is asked until it lists its files, but not for ever', async () => {
  listSandboxFiles.mockImplementationOnce(listTooEarly).mockResolvedValue(files('a.md'))
  workspaceOf('slow').listSoon()
  await vi.runAllTimersAsync()
  expect(namesIn('slow')).toEqual(['a.md'])
  expect(listSandboxFiles).toHaveBeenCalledTimes(2)
  listSandboxFiles.mockReset().mockImplementation(listTooEarly)
  workspaceOf('silent').listSoon()
  await vi.runAllTimersAsync()
  // One first try and 15 retries make 16 calls; the mockReset above has dropped the calls of the
  // slow task.
  expect(listSandboxFiles.mock.calls.length).toBeLessThan(20)
})

test('a listing that began before a file was written shows nobody that it is missing', async () => {
  const answers: ((names: string[]) => void)[] = []
  listSandboxFiles.mockImplementation(
    () => new Promise((resolve) => answers.push((names) => resolve(files(...names)))),
  )
  const { list, listSoon } = workspaceOf('late')
  const first = list()
  listSoon()
  answers[0]!(['first.md'])
  await first
  // Not published, because the timer of listSoon was still pending when the first answer came.
  expect(namesIn('late')).toBeNull()
  const second = list()
  // At 600 ms the timer starts the third listing while the second is still open.
  await vi.advanceTimersByTimeAsync(600)
  answers[2]!(['first.md', 'second.md'])
  await vi.advanceTimersByTimeAsync(0)
  // The second listing answers last: its own is 2 and newest is already 3, so it is returned but
  // not published, and second.md stays.
  answers[1]!(['first.md'])
  await second
  expect(namesIn('late')).toEqual(['first.md', 'second.md'])
})
