// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { getCanvasRuntime } from '../../canvasData/canvasRequests'
import type { CanvasRuntimeBinding } from '../../canvasData/records'
import { createTurnRuns } from '../../conversation/workspace/turns/turnRuns'
import { createChatState } from './chatState'
import { createSessionStart } from './startSession'

vi.mock('../../canvasData/canvasRequests')

test('a canvas that is left while it starts leaves the cloud session to the next one', async () => {
  setActivePinia(createPinia())
  vi.spyOn(console, 'warn').mockReturnValue()
  const initSession = vi.fn()
  vi.stubGlobal('api', { sandbox: { initSession } })
  let answer = (_binding: CanvasRuntimeBinding) => {}
  vi.mocked(getCanvasRuntime).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  const start = createSessionStart(state, {
    taskTypeOverride: () => undefined,
    runs: createTurnRuns(state),
    onStarted() {},
    onFailed() {},
  })
  const isStarted = start.initSession()
  const isOver = start.stop()
  answer({ runtime_mode: 'cloud', sandbox_id: 'a', corvale_session_id: 'b' })
  await isOver
  expect(await isStarted).toBe(false)
  expect(initSession).not.toHaveBeenCalled()
  expect(start.initError.value).toBe('')
})
