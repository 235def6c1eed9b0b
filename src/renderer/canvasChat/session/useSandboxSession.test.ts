// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { InitSessionResult } from '../../../shared/hostServices'
import type { SessionNotification } from '../../../shared/session'
import { isFrameForSession } from './frameOwnership'
import { useSandboxSession } from './useSandboxSession'

/**
 * Leaving out `sessionId` makes a frame that names nobody; `key` moves the mode to the other field
 * that is read.
 */
const frame = (sessionId?: string, mode?: string, key = '_meta') =>
  ({ sessionId, [key]: { 'spindrel-ext': { mode } } }) as object as SessionNotification

// Each row gives a title, the current session, a frame and whether it is accepted. In the last row
// both ids are empty and would compare as equal, so a missing session has to be refused before the
// comparison.
test.each([
  ['own live frame', 's', frame('s'), true],
  ['live frame of another session', 's', frame('t'), false],
  ['live frame of nobody', 's', frame(), false],
  ['past that names nobody', 's', frame(undefined, 'history'), true],
  ['past of another session', 's', frame('t', 'history'), false],
  ['past under its older name', 's', frame(undefined, 'history', 'meta'), true],
  ['frame before there is a session', '', frame('', 'history'), false],
])('%s', (_, currentSessionId, given, isOwn) => {
  expect(isFrameForSession({ currentSessionId, frame: given })).toBe(isOwn)
})

/** The host, of which all canvases see every frame. */
function installHost() {
  const listeners = new Set<(frame: SessionNotification) => void>()
  // Goes through a copy, so a listener that removes itself while hearing a frame does not disturb
  // the round.
  const push = (given: SessionNotification) => [...listeners].forEach((listen) => listen(given))
  const sandbox = {
    initSession: vi.fn(
      async ({ sessionKey, forceNew }: { sessionKey: string; forceNew: boolean }) => {
        // The past is pushed before the promise resolves, when the caller cannot know its session
        // id yet. This is what forces a restore to listen and hold beforehand.
        if (!forceNew) push(frame(undefined, 'history'))
        return { sessionId: `${sessionKey}!`, sandboxId: 'b' } as InitSessionResult
      },
    ),
    prompt: vi.fn(async () => ({ stopReason: 'refusal' })),
    cancel: vi.fn(async () => ({ ok: true })),
    setModel: vi.fn(async () => {}),
    disconnect: vi.fn(async () => {}),
  }
  const events = {
    on: (_: string, listen: never) => void listeners.add(listen),
    off: (_: string, listen: never) => void listeners.delete(listen),
  }
  vi.stubGlobal('api', { sandbox, events })
  return { sandbox, push, listeners }
}

test('the past comes once and in order, and later frames follow it', async () => {
  const { push, listeners } = installHost()
  const session = useSandboxSession(1)
  const heard: unknown[] = []
  const hear = (given: SessionNotification) => void heard.push(given.sessionId ?? 'past')
  // Each restore replays one past frame, so two calls give two entries; more would mean that a
  // frame was heard twice. The frame of `canvas-2!` is dropped as foreign.
  await session.sandboxRestore({}, hear)
  await session.sandboxRestore({}, hear)
  push(frame('canvas-1!'))
  push(frame('canvas-2!'))
  expect(heard).toEqual(['past', 'past', 'canvas-1!'])
  await session.sandboxDisconnect()
  expect(listeners.size).toBe(0)
})

test('a panel touches the cloud session no more once another canvas has it', async () => {
  const { sandbox } = installHost()
  const [first, second] = [useSandboxSession(1), useSandboxSession(2)]
  // No task type means cloud, so both compete for the one slot and the later connect wins it.
  await first.sandboxConnect({})
  await second.sandboxConnect({})
  expect([first.isHeld(), second.isHeld()]).toEqual([false, true])
  // All three calls come from the panel that lost the slot, and none may reach the host, where
  // they would hit the other canvas's session.
  await first.sandboxCancel()
  first.sandboxSetModel('m')
  await first.sandboxDisconnect()
  for (const request of ['cancel', 'setModel', 'disconnect'] as const)
    expect(sandbox[request]).not.toHaveBeenCalled()
  await second.sandboxDisconnect()
  // A cloud session is addressed by no key, hence undefined.
  expect(sandbox.disconnect).toHaveBeenCalledWith(undefined)
})

test('a turn ends for the reason that the host gives, and one that is refused tells why', async () => {
  const { sandbox } = installHost()
  const session = useSandboxSession(1)
  await session.sandboxConnect({ taskType: 'local' })
  const onError = vi.fn()
  expect(await session.sandboxPrompt('a', { onError })).toEqual({ stopReason: 'refusal' })
  // Rejects the next prompt only. The first one ended with `refusal` as an ordinary stop reason,
  // so `onError` is called just once, for the rejection.
  sandbox.prompt.mockRejectedValueOnce(new Error('away'))
  expect(await session.sandboxPrompt('b', { onError })).toEqual({ stopReason: 'error' })
  expect(onError.mock.calls).toEqual([[new Error('away')]])
  expect(session.isPrompting.value).toBe(false)
})
