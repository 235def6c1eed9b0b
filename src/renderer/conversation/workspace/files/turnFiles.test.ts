// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { reactive, ref } from 'vue'
import { aText, aToolCall, aTurn } from '../testing/turns'
import type { WorkspaceContext } from '../types'
import { createTurnFiles } from './turnFiles'

const listSandboxFiles = vi.fn()

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('api', { sandbox: { listSandboxFiles, reportBusiness: async () => {} } })
})
afterEach(() => vi.useRealTimers())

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
  const files = createTurnFiles(context, async () => {})
  return { turns, isPrompting, files }
}

test('a message goes out though the workspace of the turn before is never listed', async () => {
  listSandboxFiles.mockReturnValue(new Promise(() => {}))
  const { isPrompting, files } = atWork('silent')
  isPrompting.value = false
  const begun = vi.fn()
  void files.beginTurn().then(begun)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(begun).toHaveBeenCalled()
  files.close()
})

test('what a command made is found though the workspace could not be listed at first', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const file = (name: string) => ({ path: `/workspace/${name}`, size: '1' })
  listSandboxFiles.mockResolvedValue([file('old.md')])
  const { turns, isPrompting, files } = atWork('late')
  await files.beginTurn()
  listSandboxFiles
    .mockRejectedValueOnce(new Error('busy'))
    .mockResolvedValue([file('old.md'), file('report.md')])
  isPrompting.value = false
  await vi.advanceTimersByTimeAsync(5_000)
  expect(turns[0]!.artifacts.map(({ path }) => path)).toEqual(['report.md'])
  files.close()
})
