/*
 * Runs the chat's conversation code without the program's window and checks how the past of a task
 * comes back. A task is answered, its copy is flushed and its workspace released; showing it again
 * then has to restore the turns from the agent or from the copy. Faults and spies decide which of
 * the two can answer, and the tests read the outcome from the state, such as ready, offline or
 * lost, and from the turns on screen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { startConversations } from '../support/conversation'
import { signOut } from '../../src/renderer/app/compat/signOut'
import { useHistoryRestore } from '../../src/renderer/chat/history/useHistoryRestore'
import { enqueue } from '../../src/renderer/chat/sending/messageQueue'
import { persistChatError } from '../../src/renderer/conversation/diagnostics/chatErrorSnapshot'
import { useChatSessions } from '../../src/renderer/conversation/sessions/useChatSessions'
import { t } from '../../src/renderer/i18n'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'

const { host, workplace } = await startConversations()
const { workspaceFor, releaseWorkspace } = useChatSessions()

beforeEach(() => {
  // Set anew for each test, because one of them assigns its own function here, and restoring mocks
  // does not undo a plain assignment.
  Object.assign(window, { showToast: () => {} })
})

afterEach(() => void vi.restoreAllMocks())

const beginTask = () => useTaskStore().create({ title: 'Poster', taskType: 'cloud' }).id

/** What the chat page does when a task comes on screen. */
function show(taskId: string) {
  const workspace = workspaceFor(taskId)
  const scope = effectScope()
  // The scope takes the place of a mounted page: what the composable registers in it ends with
  // scope.stop. Leaving therefore does not release the workspace, whose turns can still change.
  const history = scope.run(() => useHistoryRestore(taskId, workspace))!
  return {
    ...history,
    workspace,
    leave: () => scope.stop(),
    // One line for each turn, the message followed by the types of its blocks. A turn that failed
    // after some text reads "/play text:1 text error".
    says: () =>
      workspace.turns.map(({ userMessage, blocks }) =>
        [userMessage.content, ...blocks.map(({ type }) => type)].join(' '),
      ),
  }
}

/** A task that was answered before the program was started anew. */
async function answeredTask() {
  const taskId = beginTask()
  const workspace = workspaceFor(taskId)
  await workspace.send('/play text:1')
  // The copy must be written before the workspace is released, or there would be nothing to come
  // back from while the agent is away.
  await workspace.flushHistoryCache()
  releaseWorkspace(taskId)
  return taskId
}

test('an answer that a sign-out cut off says so, also when the conversation has gone on', async () => {
  const taskId = beginTask()
  const { send, turns } = workspaceFor(taskId)
  // Not awaited, since the answer would take a minute. The first block has to be there before the
  // sign-out, so that there is something to cut off.
  void send('/play text:1 slow:60000')
  await vi.waitFor(() => expect(turns[0]!.blocks).toHaveLength(1))
  await signOut()
  host.signInAs('u1')
  const task = show(taskId)
  await task.restoreHistory()
  await task.workspace.send('/play text:1')
  await task.workspace.flushHistoryCache()
  const said = ['/play text:1 slow:60000 text error', '/play text:1 text']
  expect(task.says()).toEqual(said)
  // Restored a second time from a released workspace, so the error has to come from what was
  // stored and not from memory.
  releaseWorkspace(taskId)
  const again = show(taskId)
  await again.restoreHistory()
  expect(again.says()).toEqual(said)
})

const down = { code: -32603, message: 'down', times: 9 }

test('a conversation comes back from the agent, and from its copy while the agent is away', async () => {
  const taskId = await answeredTask()
  workplace.faults().set({ sessionError: down })
  const task = show(taskId)
  await task.restoreHistory()
  expect([task.state.value, task.says()]).toEqual(['offline', ['/play text:1 text']])
  workplace.faults().reset()
  // The event alone has to set off the next try, as nothing calls restoreHistory again.
  window.dispatchEvent(new window.Event('online'))
  await vi.waitFor(() => expect(task.state.value).toBe('ready'))
  expect(task.says()).toEqual(['/play text:1 text'])
  expect(task.workspace.turns[0]!.isHistory).toBe(true)
})

test('a message that could not be sent stays on screen while the agent is away', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const taskId = await answeredTask()
  const task = show(taskId)
  await task.restoreHistory()
  // Set only after the restore, so it is the sending that fails and not the return of the
  // conversation.
  workplace.faults().set({ status: { path: '/agents', status: 503, times: 99 } })
  await expect(task.workspace.send('/play text:2')).rejects.toThrow()
  expect(task.workspace.sendError.value).toBe('沙箱服务异常：接口返回状态码 503')
  releaseWorkspace(taskId)
  const again = show(taskId)
  await again.restoreHistory()
  // The agent is still away, so the failed message can only have come from the copy.
  expect([again.state.value, again.says()]).toEqual([
    'offline',
    ['/play text:1 text', '/play text:2 error'],
  ])
})

test('a conversation that its agent has forgotten can go on when the user tries again', async () => {
  const taskId = await answeredTask()
  const sessionError = { code: -32603, message: 'session not bound', times: 2 }
  workplace.faults().set({ sessionError })
  const task = show(taskId)
  await task.restoreHistory()
  expect([task.state.value, task.restoreNotice.value]).toEqual(['offline', ''])
  // The first try ends offline without a notice. Only this second one goes on without the agent's
  // memory, and then the user is told of the loss.
  await task.restoreHistory()
  expect([task.state.value, task.says()]).toEqual(['ready', ['/play text:1 text']])
  expect(task.restoreNotice.value).toBe(t('chat.page.historyLostNotice'))
  await task.workspace.send('/play text:2')
  expect(task.says()).toHaveLength(2)
})

test('a message that gets through brings a conversation back to life', async () => {
  const taskId = await answeredTask()
  workplace.faults().set({ sessionError: down })
  const task = show(taskId)
  await task.restoreHistory()
  // Neither an event nor another restore follows, so the message itself has to bring the state
  // from offline to ready.
  workplace.faults().reset()
  await task.workspace.send('/play text:2')
  expect([task.state.value, task.says().length]).toEqual(['ready', 2])
})

test('a task whose session is gone shows its conversation, and how it had failed', async () => {
  const taskId = await answeredTask()
  // The userText is the message of the answered turn, and the error is expected on that turn
  // instead of in one of its own.
  const stored = { message: 'No connection', userText: '/play text:1', createdAt: 1 }
  persistChatError(taskId, stored)
  vi.spyOn(window.api.sandbox, 'hasSessionCoord').mockResolvedValue(false)
  const task = show(taskId)
  await task.restoreHistory()
  expect([task.state.value, task.says()]).toEqual(['lost', ['/play text:1 text error']])
})

test('a session whose place was never stored is no lost one', async () => {
  const taskId = beginTask()
  await workspaceFor(taskId).send('/play text:1')
  await workspaceFor(taskId).flushHistoryCache()
  // The host gives the same answer as in the test before, but here the workspace was never
  // released. A missing place alone must not make the conversation count as lost.
  vi.spyOn(window.api.sandbox, 'hasSessionCoord').mockResolvedValue(false)
  const task = show(taskId)
  await task.restoreHistory()
  expect(task.state.value).toBe('ready')
})

test('an answer that begins while the copy is being read is not replaced by it', async () => {
  const taskId = await answeredTask()
  const task = show(taskId)
  // Not awaited, so the message is sent while the copy is still being read. Turns that come in
  // late must not push out the new one.
  const restored = task.restoreHistory()
  const answered = task.workspace.send('/play text:2')
  await Promise.all([restored, answered])
  expect(task.says()).toContain('/play text:2 text')
  expect(task.state.value).toBe('ready')
})

test('a host that is busy restoring others is asked again', async () => {
  const taskId = await answeredTask()
  const busy = new Error('SESSION_BUSY: later')
  const initSession = vi.spyOn(window.api.sandbox, 'initSession')
  // Each rejection serves one call, and after that the spy passes calls on to the real function.
  // Three refusals and one success make the four calls expected below.
  for (let count = 0; count < 3; count++) initSession.mockRejectedValueOnce(busy)
  const task = show(taskId)
  await task.restoreHistory()
  expect([task.state.value, initSession.mock.calls.length]).toEqual(['ready', 4])
})

test('what was said while a past came in goes out after it, though its author has gone on', async () => {
  const taskId = await answeredTask()
  // The copy knows less than the agent.
  vi.spyOn(window.api.chatCache, 'loadHistory').mockResolvedValue(null)
  const task = show(taskId)
  const restored = task.restoreHistory()
  enqueue(taskId, {
    prompt: '/play text:2',
    attachments: [],
    inspirations: [],
    expert: null,
    skill: null,
  })
  // Leaves before the past is in, so the queued message has to go out without the page that was
  // waiting for it.
  task.leave()
  await restored
  await vi.waitFor(() => expect(task.says()).toEqual(['/play text:1 text', '/play text:2 text']))
})

test('whoever has left hears nothing of a conversation that does not come back', async () => {
  const taskId = await answeredTask()
  const showToast = vi.fn()
  Object.assign(window, { showToast })
  vi.spyOn(window.api.chatCache, 'loadHistory').mockResolvedValue(null)
  // Rejects each call, unlike the three single refusals above. With no copy either, nothing can
  // come back.
  vi.spyOn(window.api.sandbox, 'initSession').mockRejectedValue(new Error('SESSION_BUSY: later'))
  const task = show(taskId)
  const restored = task.restoreHistory()
  // Waits until the restore is under way, so that leaving falls in the middle of it and not before
  // it.
  await vi.waitFor(() => expect(task.state.value).toBe('replaying'))
  task.leave()
  await restored
  expect(showToast).not.toHaveBeenCalled()
})
