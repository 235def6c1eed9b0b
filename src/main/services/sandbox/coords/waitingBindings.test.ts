/*
 * Checks how a waiting canvas binding fares against what the backend says is bound, with the
 * backend API mocked and the auth store on a fake shell. The table puts the session known before
 * keepBinding against the one found afterwards. The last test changes the user while a late
 * binding is under way.
 */
import { mkdirSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { installShell } from '../../../../shell'
import { createFakeShell } from '../../../../shell/fake'
import { setAuthEntry } from '../../auth/authStore'
import { bindCanvasRuntimeApi, getCanvasRuntimeApi } from '../backend/bindingApi'
import type { CanvasRuntime } from '../backend/types'
import { canvasGetSession } from './canvasCoords'
import { bindWaiting, keepBinding, waitingBinding } from './waitingBindings'

vi.mock('../backend/bindingApi')

const signIn = (userId: string) => setAuthEntry('qf_authData', { userInfo: { userId } })

beforeEach(() => {
  // Clears the recorded calls, which the counts below rely on. The module's own map of bound
  // sessions outlives a test, so each row sets it afresh with its first lookup.
  vi.clearAllMocks()
  const { shell } = createFakeShell()
  mkdirSync(shell.paths.userData, { recursive: true })
  installShell(shell)
  signIn('u1')
})

test.each([
  ['', '', 'late', 1],
  ['old', 'old', 'late', 1],
  ['old', 'newer', 'newer', 0],
  ['', 'newer', 'newer', 0],
])(
  'a canvas that was bound to "%s" and is to "%s" goes on with "%s", and binds it %i times',
  async (before, now, found, times) => {
    const request = { topic_id: 'canvas-7', feature_type: 'canvas' }
    const boundTo = (corvale_session_id: string) =>
      vi
        .mocked(getCanvasRuntimeApi)
        .mockResolvedValue({ sandbox_id: 's', corvale_session_id, runtime_mode: 'cloud' })
    boundTo(before)
    await canvasGetSession(request)
    boundTo(now)
    // The kept binding replaces whatever the lookup above found: with "old" before and "newer"
    // now, it is no longer due and is dropped unsent.
    keepBinding({ topic_id: 'canvas-7', sandbox_id: 's', session_id: 'late' })
    signIn('u2')
    expect(waitingBinding('canvas-7')).toBeUndefined()
    signIn('u1')
    expect((await canvasGetSession(request)).features[0]!.session_id).toBe(found)
    // The lookup starts the late binding without awaiting it.
    await vi.waitFor(() => expect(waitingBinding('canvas-7')).toBeUndefined())
    expect(bindCanvasRuntimeApi).toHaveBeenCalledTimes(times)
  },
)

test('what was begun for one user is not sent in the name of the next', async () => {
  let answer = (_bound: CanvasRuntime) => {}
  vi.mocked(getCanvasRuntimeApi).mockReturnValue(new Promise((resolve) => (answer = resolve)))
  keepBinding({ topic_id: 'canvas-7', sandbox_id: 's', session_id: 'late' })
  bindWaiting()
  signIn('u2')
  // An empty session would make the binding due, so only the change of user holds it back.
  answer({ sandbox_id: '', corvale_session_id: '', runtime_mode: '' })
  await new Promise(setImmediate)
  expect(bindCanvasRuntimeApi).not.toHaveBeenCalled()
  signIn('u1')
  expect(waitingBinding('canvas-7')).toBeDefined()
})
