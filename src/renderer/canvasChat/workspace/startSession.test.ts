// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { bindRuntime, getCanvasRuntime } from '../../canvasData/canvasRequests'
import type { CanvasRuntimeBinding } from '../../canvasData/records'
import { createTurnRuns } from '../../conversation/workspace/turns/turnRuns'
import { createChatState } from './chatState'
import { createSessionStart } from './startSession'

// Without a factory, the module's functions become mocks, so each test decides when and what the
// backend answers.
vi.mock('../../canvasData/canvasRequests')
const initSession = vi.fn()

beforeEach(() => {
  setActivePinia(createPinia())
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.stubGlobal('api', { sandbox: { initSession, disconnect: async () => {} } })
  initSession.mockReset()
  vi.mocked(bindRuntime).mockReset().mockResolvedValue({})
})

/** A canvas that is being opened, until it is told where its agent runs. */
function opened() {
  let answer = (_binding: CanvasRuntimeBinding) => {}
  // The promise hands out its resolve function at once, so the canvas stays without an answer
  // until tell is called.
  vi.mocked(getCanvasRuntime).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const state = createChatState({ canvasId: 7, canvasTitle: () => '' })
  const start = createSessionStart(state, {
    taskTypeOverride: () => undefined,
    runs: createTurnRuns(state),
    onStarted() {},
    onFailed() {},
  })
  // Has a session id, so findConversation reports a past and the start takes the way of restoring.
  const tell = () => answer({ runtime_mode: 'cloud', sandbox_id: 'a', corvale_session_id: 'b' })
  return { start, isStarted: start.initSession(), tell }
}

test('a canvas that is left while it starts leaves the cloud session to the next one', async () => {
  const { start, isStarted, tell } = opened()
  // Marks the canvas as left before the backend answers. The start then finds that out after the
  // lookup and ends quietly: it answers false, without an error text and without asking the host
  // for a session.
  const isOver = start.stop()
  tell()
  await isOver
  expect(await isStarted).toBe(false)
  expect(initSession).not.toHaveBeenCalled()
  expect(start.initError.value).toBe('')
})

test('a conversation that is cleared while its canvas is left is gone, and takes no session', async () => {
  let open = (_result: object) => {}
  initSession.mockReturnValue(new Promise((resolve) => (open = resolve)))
  const { start, tell } = opened()
  tell()
  await vi.waitFor(() => expect(initSession).toHaveBeenCalled())
  // Waits for the start that is still open. The canvas is left in the meantime, so once the host
  // answers, the binding is cleared but no new session is connected: one call to each mock, and
  // still true.
  const isCleared = start.rebuild()
  void start.stop()
  open({ shouldRestore: true })
  expect(await isCleared).toBe(true)
  expect(bindRuntime).toHaveBeenCalledOnce()
  expect(initSession).toHaveBeenCalledOnce()
})
