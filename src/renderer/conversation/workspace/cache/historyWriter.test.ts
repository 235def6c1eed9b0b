// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ChatHistoryChange } from '../../../../shared/hostServices'
import { registerTaskType } from '../../../tasks/localTasks'
import type { ChatTurn } from '../../chatTurn'
import { aText, anArtifact, aTurn } from '../testing/turns'
import { createHistoryWriter } from './historyWriter'

const saveHistory = vi.fn(async (_taskId: string, _payload: { turns: ChatTurn[] }) => true)
const changeHistory = vi.fn(async (_taskId: string, _change: ChatHistoryChange) => true)
const loadHistory = vi.fn(async (_taskId: string): Promise<unknown> => null)
const saveArtifactFile = vi.fn(async (_taskId: string, relPath: string) => relPath)
const readFileBinary = vi.fn(async (path: string) => ({ base64: path === 'empty' ? '' : 'eA==' }))
let account = 'ann'

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  account = 'ann'
  const api = {
    chatCache: { saveHistory, changeHistory, loadHistory, saveArtifactFile },
    sandbox: { readFileBinary },
  }
  Object.assign(window, { api, UserStorage: { currentScopeId: () => account } })
})
afterEach(() => void vi.useRealTimers())

/** A conversation that is cached, with what was stored of it. */
function conversation(...turns: ChatTurn[]) {
  const writer = createHistoryWriter({ taskId: () => 't1', store: { turns } })
  const saved = () => saveHistory.mock.calls.map(([, payload]) => payload.turns.length)
  return { ...writer, turns, saved }
}

test('a burst of changes is stored once, and an empty conversation never', async () => {
  const { saveLater, saved, turns } = conversation()
  saveLater()
  await vi.advanceTimersByTimeAsync(1_500)
  turns.push(aTurn())
  for (let count = 0; count < 3; count++) {
    saveLater()
    await vi.advanceTimersByTimeAsync(1_000)
  }
  expect(saved()).toEqual([])
  await vi.advanceTimersByTimeAsync(500)
  expect(saved()).toEqual([1])
})

test('a turn that ends while the conversation is stored is stored after it', async () => {
  const { flushHistoryCache, saved, turns } = conversation(aTurn())
  const written = flushHistoryCache()
  turns.push(aTurn())
  void flushHistoryCache()
  await written
  expect(saved()).toEqual([1])
  expect(changeHistory.mock.lastCall![1]).toMatchObject({ count: 2, turns: { 1: {} } })
})

test('of a conversation that is stored, only what a replay or the user has changed goes out', async () => {
  const said = (text: string, fields = {}) =>
    aTurn({
      blocks: [{ ...aText(text), isOpen: false, isStreaming: false }],
      isHistory: true,
      ...fields,
    })
  const { flushHistoryCache, loadHistoryCache, turns } = conversation(
    said('one', { id: 'new_1', endedAt: 5 }),
    said('two, and more'),
  )
  loadHistory.mockResolvedValueOnce({ revision: 'r1', turns: [said('one'), said('two')] })
  await loadHistoryCache()
  await flushHistoryCache()
  const { revision, ...change } = changeHistory.mock.lastCall![1]
  expect(change).toMatchObject({ after: 'r1', count: 2 })
  expect(Object.keys(change.turns)).toEqual(['1'])

  await flushHistoryCache()
  expect(changeHistory).toHaveBeenCalledOnce()
  turns.pop()
  changeHistory.mockResolvedValueOnce(false)
  await flushHistoryCache()
  expect(changeHistory.mock.lastCall![1]).toMatchObject({ after: revision, count: 1, turns: {} })
  expect(saveHistory.mock.lastCall![1].turns).toMatchObject([{ id: 'new_1' }])
})

test('each file is copied once, and again when that failed or it was written since', async () => {
  const files = ['a.md', 'empty', 'refused.md'].map((path) => anArtifact(path))
  const { flushHistoryCache } = conversation(aTurn({ artifacts: files }))
  saveArtifactFile.mockImplementation(async (_, path) => (path === 'refused.md' ? '' : path))
  await flushHistoryCache()
  await flushHistoryCache()
  const read = () => readFileBinary.mock.calls.map(([path]) => path)
  expect(read()).toEqual(['a.md', 'empty', 'refused.md', 'empty', 'refused.md'])
  files[0]!.mtime = 5
  readFileBinary.mockClear()
  await flushHistoryCache()
  expect(read()).toEqual(['a.md', 'empty', 'refused.md'])
})

test('what is known of a turn is stored while files of earlier ones are copied, each of them once', async () => {
  const files = ['a.png', 'b.png'].map((path) => anArtifact(path))
  const { flushHistoryCache, turns } = conversation(aTurn({ artifacts: files }))
  let storedBefore = -1
  readFileBinary.mockImplementation(async (path) => {
    if (path === 'a.png' && turns.length === 1) {
      turns.push(aTurn())
      void flushHistoryCache()
    }
    if (path === 'b.png') storedBefore = changeHistory.mock.lastCall?.[1].count ?? 0
    return { base64: 'eA==' }
  })
  await flushHistoryCache()
  expect(storedBefore).toBe(2)
  expect(readFileBinary.mock.calls.map(([path]) => path)).toEqual(['a.png', 'b.png'])
})

test('of files that lie on this machine, large ones are not copied', async () => {
  registerTaskType('t1', 'local')
  const sizes = { 'small.png': 10 * 2 ** 20, 'large.png': 10 * 2 ** 20 + 1 }
  const files = Object.entries(sizes).map(([path, size]) => anArtifact(path, { size }))
  await conversation(aTurn({ artifacts: files })).flushHistoryCache()
  registerTaskType('t1', 'cloud')
  expect(readFileBinary.mock.calls.map(([path]) => path)).toEqual(['small.png'])
})

test("nothing goes into the next account's cache, not even what was already being read", async () => {
  const { flushHistoryCache, close } = conversation(aTurn({ artifacts: [anArtifact('a.md')] }))
  readFileBinary.mockImplementationOnce(async () => {
    account = 'ben'
    return { base64: 'eA==' }
  })
  await flushHistoryCache()
  await flushHistoryCache()
  expect([saveHistory, saveArtifactFile].map(({ mock }) => mock.calls.length)).toEqual([1, 0])
  account = 'ann'
  close()
  await flushHistoryCache()
  expect(saveHistory).toHaveBeenCalledOnce()
})
