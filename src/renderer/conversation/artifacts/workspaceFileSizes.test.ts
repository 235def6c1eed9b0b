// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { formatFileSize, lookupFileSize } from './fileSize'
import {
  persistWorkspaceFileSizes,
  prefetchWorkspaceFileSizes,
  readPersistedWorkspaceFileSizes,
} from './keptFileSizes'
import {
  isArtifactExistenceSuspended,
  markOfflineCache,
  markReplayInProgress,
} from '../../tasks/offlineCacheState'
import { registerTaskType } from '../../tasks/localTasks'
import {
  fetchScan,
  getWorkspaceScan,
  hasWorkspaceFile,
  invalidateWorkspaceFileSizes,
} from './workspaceScan'

const listSandboxFiles = vi.fn()
const getDataEndpoint = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  Object.assign(window, { api: { sandbox: { listSandboxFiles, getDataEndpoint } } })
  listSandboxFiles.mockReset().mockResolvedValue([])
  getDataEndpoint.mockReset().mockResolvedValue('')
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

test('an empty listing counts only when the sandbox can be reached', async () => {
  expect((await fetchScan('t')).paths).toBeNull()
  // The scheme is in capitals on purpose: the endpoint must still count as one that can be
  // reached.
  getDataEndpoint.mockResolvedValue('HTTPS://sandbox.test')
  expect((await fetchScan('t')).paths).toEqual(new Set())
  vi.spyOn(console, 'warn').mockReturnValue()
  listSandboxFiles.mockRejectedValue(new Error('lost'))
  // A failed listing must not reject: fetchScan resolves with null paths, which means unknown,
  // unlike the empty set above.
  expect((await fetchScan('t')).paths).toBeNull()
})

test('a task shown from the cache asks nobody', async () => {
  markOfflineCache('offline', true)
  expect(await fetchScan('offline')).toEqual({ sizes: new Map(), paths: null })
  expect(listSandboxFiles).not.toHaveBeenCalled()
  // The two marks are lifted and set one after the other, so the suspension checked next can come
  // only from the replay.
  markOfflineCache('offline', false)
  markReplayInProgress('offline', true)
  expect(isArtifactExistenceSuspended('offline')).toBe(true)
  markReplayInProgress('offline', false)
  expect(isArtifactExistenceSuspended('offline')).toBe(false)
  markOfflineCache('', true)
  expect(isArtifactExistenceSuspended('')).toBe(false)
})

test('callers share one listing for half a minute', async () => {
  listSandboxFiles.mockResolvedValue([
    { path: '/workspace/a%20b.md', size: '2048' },
    { path: '/workspace/c.md', size: '-1' },
  ])
  // Both calls start before the listing has answered, so they must share the request under way and
  // not just a finished result.
  const [one, other] = await Promise.all([getWorkspaceScan('s'), getWorkspaceScan('s')])
  expect(one).toBe(other)
  // The name keeps its %20 as listed. A size of -1 is no size, so c.md is missing from sizes but
  // still counts as present in paths.
  expect(one).toEqual({
    sizes: new Map([['a%20b.md', 2048]]),
    paths: new Set(['a%20b.md', 'c.md']),
  })
  invalidateWorkspaceFileSizes('s')
  await getWorkspaceScan('s')
  // One listing served both callers above, and the second followed the invalidation.
  expect(listSandboxFiles).toHaveBeenCalledTimes(2)
  // At exactly 30,000 ms the scan is already too old, so the next call lists again.
  vi.advanceTimersByTime(30_000)
  await getWorkspaceScan('s')
  expect(listSandboxFiles).toHaveBeenCalledTimes(3)
})

// False means that the file is known to be missing; wherever the listing can't prove that, the
// answer has to be true.
test('a file is missing only where the listing looked', () => {
  const paths = new Set(['out/a.png'])
  // A bare name also matches a file of that name inside a folder.
  expect(hasWorkspaceFile(paths, 'a.png')).toBe(true)
  expect(hasWorkspaceFile(paths, 'b.png')).toBe(false)
  // Six folders deep, the absence of a file from the listing proves nothing.
  expect(hasWorkspaceFile(paths, 'a/b/c/d/e/f/b.png')).toBe(true)
  expect(hasWorkspaceFile(paths, '')).toBe(true)
  // A listing of 3,000 entries proves no absence either, though b.png is not among them.
  const full = new Set(Array.from({ length: 3_000 }, (_, index) => `${index}.txt`))
  expect(hasWorkspaceFile(full, 'b.png')).toBe(true)
})

test.each([
  ['local', false],
  ['cloud', true],
])('of a %s task a removed project file still counts: %s', async (taskType, counts) => {
  registerTaskType('task', taskType)
  // Only a.md is listed, so b.ts is absent in both cases and the task type alone decides the
  // answer.
  listSandboxFiles.mockResolvedValue([{ path: '/workspace/a.md' }])
  const { paths } = await fetchScan('task')
  expect(hasWorkspaceFile(paths!, 'local-project/b.ts')).toBe(counts)
})

test('sizes are kept for a day', () => {
  persistWorkspaceFileSizes('k', new Map([['a.md', 5]]))
  // Saving an empty map must not wipe out the sizes that are already kept.
  persistWorkspaceFileSizes('k', new Map())
  vi.advanceTimersByTime(23 * 3_600_000)
  expect(readPersistedWorkspaceFileSizes('k')).toEqual(new Map([['a.md', 5]]))
  // 23 and 2 hours make 25, past the day; the stored entry has to be gone too, not just hidden
  // from the reader.
  vi.advanceTimersByTime(2 * 3_600_000)
  expect(readPersistedWorkspaceFileSizes('k')).toBeUndefined()
  expect(localStorage).toHaveLength(0)
})

test('kept sizes leave room in page storage, however many tasks there are and however large', () => {
  const files = (count: number) =>
    new Map(Array.from({ length: count }, (_, index) => [`src/component-${index}.ts`, 1000]))
  // Counts the characters of the stored values, without their keys.
  const stored = () => Object.values({ ...localStorage }).join('').length
  for (let task = 0; task < 40; task++) {
    persistWorkspaceFileSizes(`task-${task}`, files(3000))
    // The clock moves on between the saves, so that each task has its own age and task-0 is the
    // oldest.
    vi.advanceTimersByTime(1000)
  }
  // 40 tasks with 3,000 names of at least 18 characters would come to over two million characters,
  // so older tasks have to give way.
  expect(stored()).toBeLessThan(1_000_000)
  expect(readPersistedWorkspaceFileSizes('task-0')).toBeUndefined()
  expect(readPersistedWorkspaceFileSizes('task-39')?.size).toBe(3000)
  // The names of this one task alone exceed the limit, so nothing is kept for it.
  persistWorkspaceFileSizes('huge', files(100_000))
  expect(readPersistedWorkspaceFileSizes('huge')).toBeUndefined()

  persistWorkspaceFileSizes('task-39', files(1))
  // One millisecond more than a day: the next save must also clear out the stale entries of other
  // tasks, leaving only its own.
  vi.advanceTimersByTime(86_400_001)
  persistWorkspaceFileSizes('next day', files(1))
  expect(Object.keys({ ...localStorage })).toHaveLength(1)
})

test('a session that is being set up is asked until it lists its files', async () => {
  listSandboxFiles.mockResolvedValueOnce([]).mockResolvedValue([{ path: 'a.md', size: '5' }])
  // Not awaited yet: the prefetch waits on the fake clock, which moves only in the next line.
  const prefetch = prefetchWorkspaceFileSizes('new')
  await vi.advanceTimersByTimeAsync(250)
  await prefetch
  expect(readPersistedWorkspaceFileSizes('new')).toEqual(new Map([['a.md', 5]]))
  await getWorkspaceScan('new')
  // The empty answer and the one after 250 ms make two calls; getWorkspaceScan then reuses what
  // the prefetch found.
  expect(listSandboxFiles).toHaveBeenCalledTimes(2)
})

test('a workspace that is known to be empty is asked once', async () => {
  getDataEndpoint.mockResolvedValue('https://sandbox.test')
  // Awaited without moving the clock, so a prefetch that waited to ask again would hang here.
  await prefetchWorkspaceFileSizes('empty')
  await getWorkspaceScan('empty')
  expect(listSandboxFiles).toHaveBeenCalledTimes(1)
})

test('a session that never lists a file is given up', async () => {
  const prefetch = prefetchWorkspaceFileSizes('silent')
  // The prefetch has to give up within this time, or the await below would not end.
  await vi.advanceTimersByTimeAsync(8_250)
  await prefetch
  expect(readPersistedWorkspaceFileSizes('silent')).toBeUndefined()
})

// Units change at 1024, not at 1000: 1023 still reads as bytes, and 1,048,576 is 1024 times 1024.
test.each([
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1_048_576, '1.0 MB'],
  [undefined, ''],
])('%s bytes read %j', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text)
})

test('a bare name has the size of the file that it names', () => {
  expect(lookupFileSize(new Map([['out/report.pdf', 9]]), 'report.pdf')).toBe(9)
})
