/*
 * Runs rollbacks against a mocked recreate call and a mocked initSession, with the real coordinate
 * store on a fake shell. The tests compare what the caller is told with the session id that ends
 * up stored. Races are staged with fake timers: the first rollback is held open past the 25 s
 * limit, and a second one is then started for the same key.
 */
import { mkdirSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installShell } from '../../../../shell'
import { createFakeShell } from '../../../../shell/fake'
import { setAuthEntry } from '../../auth/authStore'
import { recreateCloudAgentConversation } from '../backend/conversationApi'
import { getChatSessionCoord } from '../coords/coordStore'
import { initSession } from '../orchestrator/initSession'
import { placeOf } from '../orchestrator/sessionPlace'
import { recreateSession } from './recreateSession'

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

// Keeps the module's other exports real and replaces the recreate call alone.
vi.mock('../backend/conversationApi', async (load) => ({
  ...(await load<object>()),
  recreateCloudAgentConversation: vi.fn(),
}))
vi.mock('../orchestrator/initSession', () => ({ initSession: vi.fn() }))

beforeEach(() => {
  // Clears queued answers and call counts, so that a count of one refers to the current test.
  vi.mocked(initSession).mockReset()
  const { shell } = createFakeShell()
  mkdirSync(shell.paths.userData, { recursive: true })
  installShell(shell)
  setAuthEntry('qf_authData', { userInfo: { userId: 'u1' } })
  vi.useFakeTimers()
})
afterEach(() => void vi.useRealTimers())

const init = {
  sessionKey: 'task',
  featureType: 'chat',
  scene: 'chat',
  systemPrompt: '',
  expertList: [],
  selectedModel: '',
  taskType: 'cloud',
}
/**
 * Folds success and failure into one string, the action or the error code. It also handles the
 * rejection from the start, so a timeout that fires while the timers advance isn't reported as
 * unhandled.
 */
const rollBack = (checkpointId: string) =>
  recreateSession({ sandboxId: 'sbx', checkpointId, init }).then(
    ({ action }) => action as string,
    ({ code }: { code: string }) => code,
  )
/**
 * Holds what a rollback needs in order to connect. The sandbox id is left out, so the one from the
 * request is used.
 */
const links = (session_id: string) => ({ action: 'RESTORED', link: 'l', token: 't', session_id })
const opened = (sessionId: string) =>
  ({ sandboxId: 'sbx', sessionId }) as Awaited<ReturnType<typeof initSession>>
const conversation = {
  id: 'rt',
  link: 'l',
  token: 't',
  sandbox_id: 'sbx',
  session_id: 'first again',
  e2b_data_endpoint: '',
}
const storedSession = () => getChatSessionCoord('task', 'cloud')?.session_id

test('a rollback that ends late does not undo a newer one', async () => {
  // The promise executor below replaces this placeholder at once, which lets the test decide when
  // the first reply arrives.
  let endFirst = (_reply: Record<string, unknown>) => {}
  vi.mocked(recreateCloudAgentConversation)
    .mockReturnValueOnce(new Promise((resolve) => (endFirst = resolve)))
    .mockResolvedValueOnce(links('second'))
  vi.mocked(initSession).mockResolvedValue(opened('second again'))

  const first = rollBack('a')
  // Reaches the wait limit exactly. The rejected outcome also frees the key, so 'b' isn't refused
  // as busy.
  await vi.advanceTimersByTimeAsync(25_000)
  expect(await first).toBe('restore_timeout')
  expect(await rollBack('b')).toBe('RESTORED')
  // The old reply is complete and would be usable, but its rollback is no longer the newest and
  // stops before it saves or connects.
  endFirst(links('first'))
  await vi.runAllTimersAsync()
  expect(storedSession()).toBe('second again')
  // The one call belongs to 'b'.
  expect(initSession).toHaveBeenCalledOnce()
})

test('a rollback whose sandbox answers late leaves the session of a newer one alone', async () => {
  vi.mocked(recreateCloudAgentConversation)
    .mockResolvedValueOnce(links('first'))
    .mockResolvedValueOnce(links('second'))
  const late = vi.fn()
  // The first rollback gets its reply at once but hangs here for 60 s, so its caller times out at
  // 25 s and the second one finishes in between.
  vi.mocked(initSession)
    .mockImplementationOnce(async (_, deps) => {
      await wait(60_000)
      // Called through the wrapped dependencies, where an outdated binding is skipped without an
      // error.
      await deps.setSession({ topic_id: 'task', sandbox_id: 'sbx', session_id: 'first again' })
      // Connecting is refused with an error instead. Catching it lets initSession return normally,
      // so the check that follows initSession is put to the test too.
      await deps.connect(placeOf(conversation)).catch(late)
      return opened('first again')
    })
    .mockResolvedValueOnce(opened('second again'))
  const first = rollBack('a')
  await vi.advanceTimersByTimeAsync(25_000)
  expect(await first).toBe('restore_timeout')
  expect(await rollBack('b')).toBe('RESTORED')
  await vi.runAllTimersAsync()
  expect(late).toHaveBeenCalledWith(expect.objectContaining({ code: 'recreate_in_progress' }))
  expect(storedSession()).toBe('second again')
})

test('a failed reconnect keeps the place to which the sandbox went back', async () => {
  // Without a link and a session id the rollback fails before anything is saved.
  vi.mocked(recreateCloudAgentConversation).mockResolvedValueOnce({ ...links(''), link: '' })
  expect(await rollBack('a')).toBe('restore_failed')
  expect(storedSession()).toBeUndefined()

  vi.mocked(recreateCloudAgentConversation).mockResolvedValueOnce(links('restored'))
  // This time the reply is complete and the reconnect fails, after the restored place has been
  // stored.
  vi.mocked(initSession).mockRejectedValueOnce(new Error('away'))
  expect(await rollBack('a')).toBe('restore_failed')
  expect(storedSession()).toBe('restored')
})
