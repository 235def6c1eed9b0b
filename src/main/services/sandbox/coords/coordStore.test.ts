import { mkdirSync } from 'node:fs'
import { beforeEach, expect, test } from 'vitest'
import { installShell } from '../../../../shell'
import { createFakeShell } from '../../../../shell/fake'
import { readAuthStore, setAuthEntry } from '../../auth/authStore'
import { chatGetSession, chatSetSession } from './chatCoords'
import {
  clearChatSandboxCache,
  clearChatSessionCoord,
  getChatSessionCoord,
  saveChatSessionCoord,
} from './coordStore'

const signIn = (userId?: string) => setAuthEntry('qf_authData', { userInfo: { userId } })

beforeEach(() => {
  const { shell } = createFakeShell()
  mkdirSync(shell.paths.userData, { recursive: true })
  installShell(shell)
  signIn('u1')
})

const binding = { topic_id: 'task', sandbox_id: 'sbx', session_id: 'ses' }
const request = { topic_id: 'task', feature_type: 'chat' }

test('a task prefers its own sandbox, then the one that the user shares between tasks', async () => {
  const place = async (topic_id = 'task') => {
    const { features } = await chatGetSession({ ...request, topic_id }, 'cloud')
    return [features[0]!.sandbox_id, features[0]!.session_id]
  }
  expect(await place()).toEqual(['', ''])
  await chatSetSession(binding, 'cloud')
  await chatSetSession({ topic_id: 'later', sandbox_id: 'sbx2', session_id: 'ses2' }, 'cloud')
  expect(await place()).toEqual(['sbx', 'ses'])
  expect(await place('third')).toEqual(['sbx2', ''])
  expect(clearChatSessionCoord('task')).toBe(true)
  expect(await place()).toEqual(['sbx2', ''])
})

test('users see only their own places, and signed out there are none', async () => {
  await chatSetSession(binding, 'cloud')
  signIn('u2')
  expect(getChatSessionCoord('task', 'cloud')).toBeNull()
  signIn()
  await chatSetSession(binding, 'cloud')
  expect(clearChatSandboxCache()).toEqual({ sandboxCleared: false, sessionsCleared: false })
  signIn('u1')
  expect(getChatSessionCoord('task', 'cloud')).toMatchObject({ session_id: 'ses' })
})

test.each([
  ['local', 'local', 'cloud'],
  ['sbx', 'cloud', 'local'],
] as const)('an old entry in sandbox %s belongs to %s tasks', (sandbox_id, owner, other) => {
  setAuthEntry('qf_chat_sessions:u1', { task: { sandbox_id, session_id: 'old' } })
  saveChatSessionCoord('task', { session_id: '' }, owner)
  expect(getChatSessionCoord('task', owner)?.session_id).toBe('old')
  expect(getChatSessionCoord('task', other)).toBeNull()
  clearChatSessionCoord('task')
  expect(readAuthStore()['qf_chat_sessions:u1']).toEqual({})
})
