/*
 * Checks how chat coordinates are stored and found again, through the real auth store on top of a
 * fake shell. The tests cover the order of preference between sandboxes, the separation of users,
 * writes that the disk refuses for a while, and entries under a bare task id.
 */
import { mkdirSync, readFileSync, rmSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { writeWhatIsDue } from '../../../../files/lateWrites'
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

let file: string

beforeEach(() => {
  const { shell } = createFakeShell()
  mkdirSync(shell.paths.userData, { recursive: true })
  file = path.join(shell.paths.userData, 'auth-store.json')
  installShell(shell)
  // Coordinates are kept per user, so somebody must be signed in before a test saves any.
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
  // 'third' has no entry of its own, so it gets the sandbox saved last and no session.
  expect(await place('third')).toEqual(['sbx2', ''])
  expect(clearChatSessionCoord('task')).toBe(true)
  // Clearing removes only the task's own entry; the shared sandbox stays and takes over.
  expect(await place()).toEqual(['sbx2', ''])
})

test('users see only their own places, and signed out there are none', async () => {
  await chatSetSession(binding, 'cloud')
  signIn('u2')
  expect(getChatSessionCoord('task', 'cloud')).toBeNull()
  signIn()
  // With no user id there is no key to write under, so this save is dropped, and clearing reports
  // false for both parts.
  await chatSetSession(binding, 'cloud')
  expect(clearChatSandboxCache()).toEqual({ sandboxCleared: false, sessionsCleared: false })
  signIn('u1')
  expect(getChatSessionCoord('task', 'cloud')).toMatchObject({ session_id: 'ses' })
})

test('places that a full disk would not take are known, and kept once it has room', async () => {
  rmSync(file)
  // A folder in place of the file keeps them out as well.
  mkdirSync(path.join(file, 'full'), { recursive: true })
  for (const topic_id of ['task', 'deleted'])
    await chatSetSession({ ...binding, topic_id }, 'cloud')
  // The write has not reached the disk, yet reads must already see the new place.
  expect(getChatSessionCoord('task', 'cloud')).toMatchObject({ session_id: 'ses' })
  clearChatSessionCoord('deleted')
  rmSync(file, { recursive: true })
  await writeWhatIsDue()
  const kept = () => JSON.parse(readFileSync(file, 'utf8'))
  // 'deleted' was cleared while its write was still waiting, so the late write must not bring it
  // back.
  expect(Object.keys(kept()['qf_chat_sessions:u1'])).toEqual(['cloud:task'])
  clearChatSandboxCache()
  await writeWhatIsDue()
  // Clearing removes both keys of the user altogether instead of leaving empty values, and the
  // sign-in stays.
  expect(Object.keys(kept())).toEqual(['qf_authData'])
})

test.each([
  ['local', 'local', 'cloud'],
  ['sbx', 'cloud', 'local'],
] as const)('an old entry in sandbox %s belongs to %s tasks', (sandbox_id, owner, other) => {
  setAuthEntry('qf_chat_sessions:u1', { task: { sandbox_id, session_id: 'old' } })
  // A save with an empty session id is ignored, so the old entry under the bare task id is still
  // the one found.
  saveChatSessionCoord('task', { session_id: '' }, owner)
  expect(getChatSessionCoord('task', owner)?.session_id).toBe('old')
  expect(getChatSessionCoord('task', other)).toBeNull()
  clearChatSessionCoord('task')
  expect(readAuthStore()['qf_chat_sessions:u1']).toEqual({})
})
