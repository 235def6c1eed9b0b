import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { startConversations } from '../support/conversation'
import { rebuildSandbox } from '../../src/renderer/chat/checkpoints/rebuildSandbox'
import { useCheckpoints } from '../../src/renderer/chat/checkpoints/useCheckpoints'
import { useConversation } from '../../src/renderer/chat/useConversation'
import { useChatSessions } from '../../src/renderer/conversation/sessions/useChatSessions'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'

await startConversations()
const { releaseWorkspace } = useChatSessions()

const toasts: string[] = []

beforeEach(() => {
  toasts.length = 0
  Object.assign(window, {
    showToast: (text: string, type: string) => void toasts.push(`${type}: ${text}`),
    showConfirmDialog: async () => true,
  })
})
afterEach(() => void vi.restoreAllMocks())

const open = (taskId: string) => effectScope().run(() => useConversation(taskId))!

async function answeredTask() {
  const { id } = useTaskStore().create({ title: 'Poster', taskType: 'cloud' })
  const conversation = open(id)
  await conversation.workspace.send('/play text:1')
  await conversation.workspace.flushHistoryCache()
  return conversation
}

test('a task whose new sandbox is refused keeps its conversation, and the user hears of it', async () => {
  const { taskId, workspace } = await answeredTask()
  const reset = vi.spyOn(window.api.sandbox, 'resetSandboxForSession')
  reset.mockRejectedValue(new Error('no disk at 10.0.0.1'))
  expect(await rebuildSandbox(taskId, workspace)).toBe(false)
  expect(workspace.turns).toHaveLength(1)
  expect(toasts).toEqual([expect.stringMatching(/^error: .*no disk at <host>/)])
})

test('a task with a new sandbox begins anew, also after a restart', async () => {
  const { taskId, workspace } = await answeredTask()
  expect(await rebuildSandbox(taskId, workspace)).toBe(true)
  releaseWorkspace(taskId)
  const again = open(taskId)
  await again.restoreHistory()
  expect([again.state.value, again.workspace.turns]).toEqual(['ready', []])
})

test('a task that is being answered keeps its sandbox', async () => {
  const { taskId, workspace } = await answeredTask()
  const answered = workspace.send('/play slow:300')
  expect(await rebuildSandbox(taskId, workspace)).toBe(false)
  await answered
  expect(workspace.turns).toHaveLength(2)
})

test('the files go back to the version that the user picks, and the conversation stays', async () => {
  const conversation = await answeredTask()
  const { picker, openRestorePicker, confirmCheckpoint } = useCheckpoints(conversation, () => null)
  const { writeFile, readFileContent } = window.api.sandbox
  // Each turn leaves a version behind a little later.
  await vi.waitFor(async () => {
    await openRestorePicker()
    expect(picker.versions).not.toEqual([])
  })
  await writeFile('/workspace/later.md', 'x', conversation.taskId)
  await confirmCheckpoint(picker.versions[0]!.checkpointId)
  expect(toasts).toEqual([expect.stringMatching(/^success/)])
  expect([picker.visible, conversation.workspace.turns.length]).toEqual([false, 1])
  await expect(readFileContent('/workspace/later.md', conversation.taskId)).rejects.toThrow()
})

test('of two lists that are asked for only the later one is shown', async () => {
  const conversation = await answeredTask()
  const { picker, openRestorePicker } = useCheckpoints(conversation, () => null)
  const listCheckpoints = vi.spyOn(window.api.sandbox, 'listCheckpoints')
  let answerFirst = (_list: Awaited<ReturnType<typeof listCheckpoints>>) => {}
  listCheckpoints.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)))
  listCheckpoints.mockResolvedValueOnce({ versions: [], unsupported: true })
  const first = openRestorePicker()
  await vi.waitFor(() => expect(listCheckpoints).toHaveBeenCalled())
  await openRestorePicker()
  answerFirst({ versions: [], unsupported: false })
  await first
  expect(picker).toMatchObject({ visible: true, loading: false, unsupported: true })
})

test('after a rollback of unknown outcome none is tried for half a minute', async () => {
  const conversation = await answeredTask()
  const { picker, confirmCheckpoint } = useCheckpoints(conversation, () => null)
  picker.visible = true
  const late = Object.assign(new Error('late'), { code: 'restore_timeout' })
  const recreate = vi.spyOn(window.api.sandbox, 'recreateSession').mockRejectedValue(late)
  await confirmCheckpoint('c1')
  await confirmCheckpoint('c1')
  expect([recreate.mock.calls.length, picker.visible]).toEqual([1, true])
  expect(toasts).toHaveLength(2)
})
