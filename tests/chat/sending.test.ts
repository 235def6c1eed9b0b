import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { startConversations } from '../support/conversation'
import { beginTask, file, message } from '../support/outgoing'
import { repeatTurn } from '../../src/renderer/chat/sending/repeatTurn'
import {
  enqueue,
  queuedMessages,
  returnQueuedMessages,
} from '../../src/renderer/chat/sending/messageQueue'
import { sendMessage } from '../../src/renderer/chat/sending/sendMessage'
import { isBusy } from '../../src/renderer/chat/sending/sendingTasks'
import { useSubmissions } from '../../src/renderer/chat/sending/useSubmissions'
import { useConversation } from '../../src/renderer/chat/useConversation'
import { toHomeExpertLite } from '../../src/renderer/handOver/homeExpert'
import { useHomeComposerStore } from '../../src/renderer/handOver/useHomeComposerStore'
import { turnSlots } from '../../src/renderer/conversation/sessions/turnSlots'
import { useChatSessions } from '../../src/renderer/conversation/sessions/useChatSessions'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'

await startConversations()
const { workspaceFor, releaseWorkspace } = useChatSessions()

const toasts: string[] = []
/** Settles the upload that is under way. */
let upload: { succeed(): void; fail(): void } | undefined

beforeEach(() => {
  returnQueuedMessages()
  toasts.length = 0
  upload = undefined
  Object.assign(window, { showToast: (text: string) => void toasts.push(text) })
  Object.assign(window.api, {
    uploadAttachmentToVambo: () =>
      new Promise((resolve) => {
        upload = {
          succeed: () => resolve({ success: true, url: 'https://storage/a.pdf' }),
          fail: () => resolve({ success: false, url: '', error: 'refused' }),
        }
      }),
  })
})

const withFile = (prompt: string) => message(prompt, { attachments: [file] })

const asked = (taskId: string) =>
  workspaceFor(taskId).turns.map(({ userMessage }) => userMessage.content)
const isIdle = (taskId: string) => vi.waitFor(() => expect(isBusy(taskId)).toBe(false))

test('messages wait for their turn, and each goes with the expert and skill it was written for', async () => {
  const taskId = beginTask()
  const prompt = vi.spyOn(window.api.sandbox, 'prompt')
  const sent = sendMessage(taskId, message('/play text:1'))
  const expert = toHomeExpertLite({ name: 'Ada', description: '', agent_code: 'ada' })
  enqueue(taskId, message('/play text:2', { expert, skill: { slug: 'sketch', name: 'Sketch' } }))
  enqueue(taskId, message('/play text:3'))
  await sent
  await vi.waitFor(() => expect(asked(taskId)).toHaveLength(3))
  await isIdle(taskId)
  expect(asked(taskId)).toEqual(['/play text:1', '/play text:2', '/play text:3'])
  expect(useTaskStore().getById(taskId)).toMatchObject({
    turnExpertNames: ['', 'Ada'],
    turnSkillSlugs: ['', 'sketch'],
  })
  const prompts = prompt.mock.calls.map(([text]) => text)
  expect(prompts.map((text) => /active_skill_lock/.test(String(text)))).toEqual([
    false,
    true,
    false,
  ])
})

test('a message that has waited takes a slot while it is answered', async () => {
  const taskId = beginTask()
  const free = turnSlots.remaining()
  void sendMessage(taskId, message('/play text:1'))
  enqueue(taskId, message('/play slow:300'))
  await vi.waitFor(() => expect(asked(taskId)).toHaveLength(2))
  expect(turnSlots.remaining()).toBe(free - 1)
  await isIdle(taskId)
  expect(turnSlots.remaining()).toBe(free)
})

test('a message waits for the end of a repeated turn too', async () => {
  const taskId = beginTask()
  await sendMessage(taskId, message('/play text:1'))
  const workspace = workspaceFor(taskId)
  const repeated = repeatTurn(taskId, workspace, workspace.turns[0]!, null)
  enqueue(taskId, message('/play text:2'))
  await repeated
  await vi.waitFor(() => expect(asked(taskId)).toHaveLength(3))
  expect(asked(taskId)).toEqual(['/play text:1', '/play text:1', '/play text:2'])
})

test('whoever repeats an answer is asked next as well, in place of who gave it first', async () => {
  const [ada, eve] = ['Ada', 'Eve'].map((name) =>
    toHomeExpertLite({ name, description: '', agent_code: name.toLowerCase() }),
  )
  const taskId = beginTask()
  await sendMessage(taskId, message('/play text:1', { expert: ada }))
  const workspace = workspaceFor(taskId)
  await repeatTurn(taskId, workspace, workspace.turns[0]!, eve!)
  expect(useTaskStore().getById(taskId)).toMatchObject({
    turnExpertNames: ['Ada', 'Eve'],
    expertName: 'Eve',
    rawExpertId: 'eve',
  })
})

test('a message whose file can not be uploaded stays with its sender, and the next one goes out', async () => {
  const taskId = beginTask()
  const refused = sendMessage(taskId, withFile('/play text:1'))
  enqueue(taskId, message('/play text:2'))
  await vi.waitFor(() => upload!.fail())
  expect(await refused).toBe(false)
  await vi.waitFor(() => expect(asked(taskId)).toEqual(['/play text:2']))
  expect(toasts).toEqual(['refused'])
})

test('a waiting message that can not go stays the first in line until something else was said', async () => {
  const taskId = beginTask()
  const running = sendMessage(taskId, message('/play text:1'))
  enqueue(taskId, withFile('/play text:2'))
  enqueue(taskId, message('/play text:3'))
  await running
  await vi.waitFor(() => upload!.fail())
  await isIdle(taskId)
  expect(queuedMessages(taskId).map((one) => one.message.prompt)).toEqual([
    '/play text:2',
    '/play text:3',
  ])
  upload = undefined
  await sendMessage(taskId, message('/play text:4'))
  await vi.waitFor(() => upload!.succeed())
  await vi.waitFor(() => expect(asked(taskId)).toHaveLength(4))
  expect(asked(taskId).map((text) => text.at(-1))).toEqual(['1', '4', '2', '3'])
})

test('nothing is said in a task that was deleted while its files were uploaded', async () => {
  const taskId = beginTask()
  const sent = sendMessage(taskId, withFile('/play text:1'))
  enqueue(taskId, message('/play text:2'))
  await vi.waitFor(() => expect(upload).toBeDefined())
  useTaskStore().remove(taskId)
  releaseWorkspace(taskId)
  upload!.succeed()
  expect(await sent).toBe(true)
  await vi.waitFor(() => expect(queuedMessages(taskId)).toEqual([]))
  expect(useTaskStore().getById(taskId)).toBeUndefined()
  expect(asked(taskId)).toEqual([])
})

test('a task without a record is prepared, recorded and answered where the user chose', async () => {
  const taskId = 'vue-chat-1'
  const sent = sendMessage(taskId, { ...withFile('/play text:1'), taskType: 'cloud' })
  await vi.waitFor(() => upload!.succeed())
  await sent
  expect(useTaskStore().getById(taskId)).toMatchObject({ taskType: 'cloud', status: 'completed' })
  expect(workspaceFor(taskId).turns).toMatchObject([{ status: 'completed' }])
})

test('a message waits while five other tasks are answered', async () => {
  const taskId = beginTask()
  for (const other of ['a', 'b', 'c', 'd', 'e']) turnSlots.tryAcquire(other)
  expect(await sendMessage(taskId, message('/play text:1'))).toBe(false)
  enqueue(taskId, message('/play text:2'))
  turnSlots.release('a')
  await vi.waitFor(() => expect(asked(taskId)).toEqual(['/play text:2']))
})

/** The home page hands a message over, and the chat page opens with it. */
function openWithFirstMessage(taskId: string) {
  const draft = { mode: 'Craft', scene: '', taskId, sessionId: taskId } as const
  useHomeComposerStore().setDraft({ ...withFile('/play text:1'), ...draft })
  return effectScope().run(() => {
    const submissions = useSubmissions(useConversation(taskId), shallowRef(null))
    return submissions.sendFirstMessage()
  })
}

test('a first message that finds all slots taken is back on the home page, without its task', () => {
  const taskId = beginTask()
  for (const other of ['a', 'b', 'c', 'd', 'e']) turnSlots.tryAcquire(other)
  expect(openWithFirstMessage(taskId)).toBe(true)
  expect(useTaskStore().getById(taskId)).toBeUndefined()
  const left = { prompt: '/play text:1', attachments: [file] }
  expect(useHomeComposerStore().getHomeInputDraft()).toMatchObject(left)
})

test('a new task whose first message can not go is not shown as being answered', async () => {
  const taskId = beginTask()
  openWithFirstMessage(taskId)
  await vi.waitFor(() => upload!.fail())
  await isIdle(taskId)
  expect(useTaskStore().getById(taskId)!.status).toBe('failed')
  expect(useHomeComposerStore().getChatInputDraft(taskId)).toMatchObject({ attachments: [file] })
})

test('messages that wait when the page is left are found in their tasks again', () => {
  const taskId = beginTask()
  turnSlots.tryAcquire(taskId)
  void sendMessage(taskId, withFile('/play text:1'))
  const skill = { slug: 'sketch', name: 'Sketch' }
  enqueue(taskId, message('one', { skill }))
  enqueue(taskId, withFile('two'))
  returnQueuedMessages()
  expect(queuedMessages(taskId)).toEqual([])
  expect(useHomeComposerStore().getChatInputDraft(taskId)).toMatchObject({
    prompt: 'one\n\ntwo',
    skill,
    attachments: [file],
  })
})
