// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reactive, ref } from 'vue'
import { aText, aToolCall, aTurn } from '../testing/turns'
import type { WorkspaceContext } from '../types'
import { createTurnFiles } from './turnFiles'

const listSandboxFiles = vi.fn()
const getClockAhead = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  getClockAhead.mockResolvedValue(0)
  const reportBusiness = async () => {}
  vi.stubGlobal('api', { sandbox: { listSandboxFiles, getClockAhead, reportBusiness } })
})
afterEach(() => vi.useRealTimers())

const file = (name: string, time = 0) => ({
  path: `/workspace/${name}`,
  size: '1',
  modifiedTime: new Date(time).toISOString(),
})

/** A task in the cloud whose agent is at work on a turn that ran a command. */
function atWork(taskId: string) {
  const blocks = [aToolCall({ kind: 'execute' }), aText('Made report.md')]
  const turns = reactive([aTurn({ blocks })])
  const isPrompting = ref(true)
  const context = {
    taskId: () => taskId,
    taskType: () => 'cloud',
    store: { turns, waitForWidgetWrites: async () => {} } as unknown,
    isPrompting,
    isInitialized: ref(true),
  } as WorkspaceContext
  const files = createTurnFiles(context, { saveTurns: async () => {}, sessionId: () => 's' })
  return { turns, isPrompting, files }
}

test('what a command made is found though the workspace could not be listed at first', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  listSandboxFiles.mockResolvedValue([file('old.md')])
  const { turns, isPrompting, files } = atWork('late')
  void files.beginTurn()
  await vi.advanceTimersByTimeAsync(1)
  listSandboxFiles
    .mockRejectedValueOnce(new Error('busy'))
    .mockResolvedValue([file('old.md'), file('report.md')])
  isPrompting.value = false
  await vi.advanceTimersByTimeAsync(5_000)
  expect(turns[0]!.artifacts.map(({ path }) => path)).toEqual(['report.md'])
  files.close()
})

test('a listing that comes late tells by the clock of the sandbox what was there before', async () => {
  const HOUR_MS = 3_600_000
  getClockAhead.mockResolvedValue(-HOUR_MS)
  const sent = Date.now() - HOUR_MS
  const files = [file('old/report.md', sent - 5_000), file('report.md', sent + 2_000)]
  listSandboxFiles.mockResolvedValue(files)
  const { turns, isPrompting, files: turnFiles } = atWork('slow')
  void turnFiles.beginTurn()
  await vi.advanceTimersByTimeAsync(1)
  isPrompting.value = false
  await vi.advanceTimersByTimeAsync(1_000)
  expect(turns[0]!.artifacts.map(({ path }) => path)).toEqual(['report.md'])
  turnFiles.close()
})

test('a file that the agent wrote again before it was heard of is changed, not new', async () => {
  listSandboxFiles.mockResolvedValue([file('report.md')])
  const { turns, isPrompting, files } = atWork('quick')
  isPrompting.value = false
  await vi.advanceTimersByTimeAsync(1)
  turns.push(aTurn({ ...turns[0], id: 'next' }))
  isPrompting.value = true
  listSandboxFiles.mockResolvedValue([file('report.md', Date.now() + 10)])
  void files.beginTurn()
  await vi.advanceTimersByTimeAsync(1)
  isPrompting.value = false
  await vi.advanceTimersByTimeAsync(1_000)
  expect(turns[1]!.artifacts).toMatchObject([{ path: 'report.md', operation: 'modify' }])
  files.close()
})
