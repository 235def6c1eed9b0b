// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ref } from 'vue'
import type { WorkspaceContext } from '../types'
import { createTurnFiles } from './turnFiles'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a message goes out though the workspace of the turn before is never listed', async () => {
  const listSandboxFiles = () => new Promise(() => {})
  Object.assign(window, { api: { sandbox: { listSandboxFiles } } })
  const isPrompting = ref(true)
  const files = createTurnFiles(
    {
      taskId: () => 'silent',
      taskType: () => 'cloud',
      store: { turns: [], waitForWidgetWrites: async () => {} } as unknown,
      isPrompting,
      isInitialized: ref(true),
    } as WorkspaceContext,
    async () => {},
  )
  isPrompting.value = false
  const begun = vi.fn()
  void files.beginTurn().then(begun)
  await vi.advanceTimersByTimeAsync(10_000)
  expect(begun).toHaveBeenCalled()
  files.close()
})
