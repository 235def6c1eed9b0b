import { mkdirSync } from 'node:fs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { setAuthEntry } from '../auth/authStore'
import { saveChatSessionCoord } from './coords/coordStore'
import { getLocalSessions, setLocalSessions } from './coords/localSessions'
import type { SessionClient } from './sessionClient'
import { disposeSandboxService, sessionMethods } from './sessionMethods'

const none = getLocalSessions()

const client = {
  connect: vi.fn(async () => {}),
  restoreSession: vi.fn(async () => ({ historyLost: true, lostSessionId: 'past' })),
  disconnect: vi.fn(async () => {}),
  setModel: vi.fn(async () => {}),
  prompt: vi.fn(async () => ({ stopReason: 'end_turn' })),
  cancel: vi.fn(async () => ({ ok: true })),
  answerQuestion: vi.fn(async () => ({ ok: true })),
  cancelQuestion: vi.fn(async () => ({ ok: true })),
  answerApproval: vi.fn(async () => ({ ok: true })),
  readAttachment: vi.fn(async () => ({ ok: false as const, error: 'none' })),
} satisfies SessionClient

const clientFor = vi.fn((_key?: string) => client)

beforeEach(() => {
  const { shell } = createFakeShell()
  mkdirSync(shell.paths.userData, { recursive: true })
  installShell(shell)
  setAuthEntry('qf_authData', { userInfo: { userId: 'u1' } })
  saveChatSessionCoord('task', { session_id: 'past', sandbox_id: 'local' }, 'local')
  setLocalSessions({
    taskType: 'local',
    isAvailable: () => true,
    hasSession: () => true,
    isBlank: () => false,
    findSession: async () => '',
    clientFor,
    dispose: async () => {},
  })
})
afterEach(async () => {
  await disposeSandboxService()
  setLocalSessions(none)
})

test('a local task is opened, asked and ended where it runs', async () => {
  const init = { featureType: 'chat', scene: 'chat', systemPrompt: '', expertList: [] }
  const opened = await sessionMethods.initSession({
    ...init,
    sessionKey: 'task',
    selectedModel: 'm',
    taskType: 'local',
  })
  expect(opened).toMatchObject({ sessionId: 'task', sandboxId: 'local', historyLost: true })
  const place = expect.objectContaining({ sessionId: 'past', sandboxId: 'local' })
  expect(client.restoreSession).toHaveBeenCalledWith(place, { skipHistoryReplay: false })

  const options = { sessionKey: 'task', slotScope: 'chat', model: 'm' }
  expect(await sessionMethods.prompt('hello', options)).toEqual({ stopReason: 'end_turn' })
  expect(client.prompt).toHaveBeenCalledWith('hello', { model: 'm' })
  const answer = { requestId: 'r', decision: 'allow' as const }
  expect(await sessionMethods.answerApproval({ ...answer, sessionKey: 'task' })).toEqual({
    ok: true,
  })
  expect(await sessionMethods.answerApproval(answer)).toMatchObject({ ok: false })

  client.prompt.mockRejectedValueOnce(new Error('zuv host 已停止'))
  await expect(sessionMethods.prompt('again', options)).rejects.toMatchObject({
    code: 'local_service_error',
  })
  await sessionMethods.removeSession('task')
  expect(client.disconnect).toHaveBeenCalledOnce()
  expect(clientFor.mock.calls.every(([key]) => key === 'task')).toBe(true)
})
