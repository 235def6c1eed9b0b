/*
 * Runs conversations through the task list and the account, to check when they are shared, kept or
 * released. `begin` sets up a task, its turn slot and its conversation. The tests then end a turn,
 * delete the task or change the account, and look at what `workspaceFor` gives for the same id
 * afterwards. The host, slots, store and shown task are shared by all tests, so each works with a
 * new task.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { letTimeFly, startConversations } from '../support/conversation'
import { syncAuthData } from '../../src/renderer/app/compat/signInSync'
import { signOut } from '../../src/renderer/app/compat/signOut'
import { releaseOnAccountChange } from '../../src/renderer/app/releaseOnAccountChange'
import { turnSlots } from '../../src/renderer/conversation/sessions/turnSlots'
import { useChatSessions } from '../../src/renderer/conversation/sessions/useChatSessions'
import { shownTask } from '../../src/renderer/tasks/shownTask'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'

const { host, workplace } = await startConversations()
const { workspaceFor, releaseWorkspace } = useChatSessions()
// Installed once for the whole module, before any test changes the account.
releaseOnAccountChange()

beforeEach(async () => {
  await syncAuthData()
})

/** A task of the list with its conversation. */
function begin() {
  const tasks = useTaskStore()
  const { id } = tasks.create({ title: '', taskType: 'cloud' })
  // The slot is taken by hand before a message is sent. That it is free again after the turn shows
  // that the conversation gave it back.
  turnSlots.tryAcquire(id)
  return { id, chat: workspaceFor(id), record: () => tasks.getById(id) }
}

test('a task has one conversation, whose turns show in the list', async () => {
  const { id, chat, record } = begin()
  expect(workspaceFor(id)).toBe(chat)
  await chat.send('/play text:1')
  expect(record()).toMatchObject({ status: 'completed', unread: true })
  expect(turnSlots.activeCount()).toBe(0)
  shownTask.value = id
  // Cleared by hand, so that a true value after the next turn could only come from that turn. It
  // stays false because the task is the one being shown.
  useTaskStore().update(id, { unread: false })
  await chat.send('/play stop:refusal')
  expect(record()).toMatchObject({ status: 'failed', unread: false })

  releaseWorkspace(id)
  expect(workspaceFor(id).turns).toEqual([])
})

test('a sign-out ends the conversations, and one that only expires keeps them', async () => {
  const { id, chat } = begin()
  const answered = chat.send('/play slow:60000')
  await vi.waitFor(() => expect(chat.isPromptSent.value).toBe(true))
  host.expire('u1')
  // The expiry is synced on its own, before the sign-in. Synced only once, after both, it might
  // never be noticed.
  await syncAuthData()
  host.signInAs('u1')
  await syncAuthData()
  await letTimeFly(answered)
  expect(chat.turns.at(-1)!.status).toBe('completed')

  const stopped = chat.send('/play slow:60000')
  await signOut()
  await stopped
  expect(chat.turns.at(-1)!.status).toBe('cancelled')
  host.signInAs('u1')
  // The same id now leads to a new object, since the sign-out released the old one.
  expect(workspaceFor(id)).not.toBe(chat)
  await workspaceFor(id).send('/play text:1')
  expect(workspaceFor(id).turns).toMatchObject([{ status: 'completed' }])
})

test.each([
  ['a task that is deleted', releaseWorkspace],
  ['a user who signs out', () => signOut()],
])('with %s its agent stops too', async (_what, end) => {
  const { id, chat } = begin()
  // Not awaited, because this turn is meant to stay open until `end` stops it.
  void chat.send('/play text:1 silence')
  await vi.waitFor(() => expect(chat.turns[0]!.blocks).toHaveLength(1))
  // The cancel is on its way while the connection is closed.
  workplace.faults().set({ delayMs: 100 })
  await end(id)
  host.signInAs('u1')
  const { ensureSession, isPrompting } = workspaceFor(id)
  await ensureSession()
  // A turn that is still running would be picked up by the new conversation and keep it prompting,
  // so false means that the agent has stopped.
  await vi.waitFor(() => expect(isPrompting.value).toBe(false))
})

test('another account finds none of the conversations', async () => {
  const { id, chat } = begin()
  const stopped = chat.send('/play slow:60000')
  await vi.waitFor(() => expect(chat.turns[0]!.blocks).toHaveLength(1))
  host.signInAs('u2')
  await syncAuthData()
  await stopped
  expect(workspaceFor(id).turns).toEqual([])
  expect(turnSlots.activeCount()).toBe(0)
})
