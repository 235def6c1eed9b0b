/*
 * Exercises what becomes of messages that the agent may not have received: they are kept beside
 * its history, shown in their place, sent again, or dropped once the history has them. Tests send
 * through sendMessage, often with a prompt that fails, and look at the task through show. Calling
 * releaseAll and then show again stands for a later page, which has to rebuild the same turns from
 * what was stored. In the lines of says, a turn that ends in text was answered, one that ends in
 * error was not received, and one with neither was stopped.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { UnsentMessage } from '../../src/shared/hostServices'
import { startConversations } from '../support/conversation'
import { beginTask, file, message } from '../support/outgoing'
import { rejoinTasks } from '../../src/renderer/chat/history/rejoinTasks'
import { useConversation } from '../../src/renderer/chat/useConversation'
import { enqueue, returnQueuedMessages } from '../../src/renderer/chat/sending/messageQueue'
import { repeatTurn } from '../../src/renderer/chat/sending/repeatTurn'
import { resend } from '../../src/renderer/chat/sending/resend'
import { sendMessage } from '../../src/renderer/chat/sending/sendMessage'
import { unsentOf } from '../../src/renderer/chat/sending/unsentOfTask'
import { persistChatError } from '../../src/renderer/conversation/diagnostics/chatErrorSnapshot'
import { releaseAll } from '../../src/renderer/conversation/sessions/workspaces'
import { useHomeComposerStore } from '../../src/renderer/handOver/useHomeComposerStore'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'

const { workplace } = await startConversations()

beforeEach(() => {
  // Has to come first: it removes the spies of the test before, and would remove those on the
  // console if it ran after them.
  vi.restoreAllMocks()
  for (const level of ['debug', 'info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  Object.assign(window, { showToast: () => {} })
  Object.assign(window.api, {
    // Uploads succeed at once unless a test puts a spy over this.
    uploadAttachmentToVambo: async () => ({ success: true, url: 'https://storage/a.pdf' }),
  })
})

async function show(taskId: string) {
  // No component is mounted here, so a scope of its own collects the effects that useConversation
  // sets up.
  const scope = effectScope()
  const conversation = scope.run(() => useConversation(taskId))!
  await conversation.restoreHistory()
  return {
    ...conversation,
    // Joins what the user said with the types of the blocks that follow: a prompt /play text:1
    // with one text block gives "/play text:1 text", and without blocks the prompt stands alone.
    says: () =>
      conversation.turns.value.map(({ userMessage, blocks }) =>
        [userMessage.content, ...blocks.map(({ type }) => type)].join(' '),
      ),
  }
}

test('a message that was not received stands in its place, whole, until it is sent again', async () => {
  const taskId = beginTask()
  await sendMessage(taskId, message('/play text:1'))
  // The line break and the 5,000 characters would show if the message were kept shortened or as a
  // one-line title.
  const long = `/play text:2\n${'说'.repeat(5_000)}`
  // Fails one call only, so the third message is answered and the lost one has to stand between
  // two that arrived.
  vi.spyOn(window.api.sandbox, 'prompt').mockRejectedValueOnce(new Error('cut off'))
  const skill = { slug: 'sketch', name: 'Sketch' }
  await sendMessage(taskId, message(long, { attachments: [file], skill }))
  await sendMessage(taskId, message('/play text:3'))
  const skills = () => useTaskStore().getById(taskId)!.turnSkillSlugs ?? []
  // The skill of a message counts for the task only once the agent has received it.
  expect(skills()).not.toContain('sketch')
  const said = ['/play text:1 text', `${long} error`, '/play text:3 text']
  const here = await show(taskId)
  expect(here.says()).toEqual(said)

  releaseAll()
  const again = await show(taskId)
  expect(again.says()).toEqual(said)
  const [unsent] = unsentOf(taskId, again.workspace).left
  expect(unsent!.message).toMatchObject({ attachments: [file] })
  const retry = { actions: [{ type: 'retry' }] }
  expect(unsent!.turn.blocks).toMatchObject([
    { message: expect.stringContaining('cut off'), ...retry },
  ])
  await resend(taskId, again.workspace, unsent!)
  // Sent again, the message becomes the newest turn and leaves its old place in the middle.
  expect(again.says()).toEqual([said[0], said[2], `${long} text`])
  // There is one entry for each received turn, empty where no skill was used, so sketch moves to
  // the third place together with its message.
  expect(skills()).toEqual(['', '', 'sketch'])
  releaseAll()
  expect((await show(taskId)).says()).toEqual([said[0], said[2], `${long} text`])
})

test.each([
  [500, 'slow:1500 text:1'],
  [504, 'text:1'],
  [0, 'slow:1500 text:1'],
  [0, 'text:1'],
])('one whose reply was lost (%i, %s) is answered, as its agent has it', async (status, script) => {
  // Detached, and stopped at the end, so that what rejoinTasks watches does not reach into later
  // tests.
  const scope = effectScope(true)
  scope.run(rejoinTasks)
  const taskId = beginTask()
  await sendMessage(taskId, message('/play text:1'))
  // Set after the first message was answered and good for one reply, so it hits the second message
  // alone.
  workplace.faults().set({ promptReply: { status, times: 1 } })
  await sendMessage(taskId, message(`/play ${script}`))
  const { says, turns } = await show(taskId)
  await expect.poll(says).toEqual(['/play text:1 text', `/play ${script} text`])
  await expect.poll(() => turns.value[1]!.status).toBe('completed')
  // Once the history has the message, its record has to go, or a later page would show it a second
  // time.
  await expect.poll(() => window.api.chatCache.loadUnsentMessages(taskId)).toEqual([])
  scope.stop()
})

test('of what an earlier page had sent, the agent has what its past holds once more than before', async () => {
  const taskId = beginTask()
  for (const text of ['/play text:1', '/play text:2', '/play text:1'])
    await sendMessage(taskId, message(text))
  // All the records below share this place, so those that are still unsent appear right after the
  // first turn, in the order of their saving.
  const left = { ...message(''), place: 1 }
  const { saveUnsentMessage, loadUnsentMessages } = window.api.chatCache
  // A record counts as received when the history has its prompt more often than timesSaid. The
  // history has text:1 twice and text:2 once: record 1 (2 over 1) and record 2 (1 over 0) have
  // arrived, while record 3 (1 over 1) and record 4 (0 over 0) have not.
  for (const [id, prompt, timesSaid] of [
    ['1', '/play text:1', 1],
    ['2', '/play text:2', 0],
    ['3', '/play text:2', 1],
    ['4', '### 标题\n@https://a.test/x.png', 0],
  ] as const)
    await saveUnsentMessage(taskId, { ...left, id, prompt, timesSaid } as UnsentMessage)
  releaseAll()
  const said = ['/play text:1 text', '/play text:2 text', '/play text:1 text']
  expect((await show(taskId)).says()).toEqual([
    said[0],
    '/play text:2 error',
    '### 标题\n@https://a.test/x.png error',
    ...said.slice(1),
  ])
  const stored = async () => (await loadUnsentMessages(taskId)).map(({ id }) => id)
  await expect.poll(stored).toEqual(['3', '4'])
  // Messages that remain unsent do not turn the finished task into a failed one.
  expect(useTaskStore().getById(taskId)!.status).toBe('completed')
})

test('a message that an earlier version could not send stays when others are sent', async () => {
  const taskId = beginTask()
  await sendMessage(taskId, message('/play text:1'))
  releaseAll()
  // By its time of 1 this error is older than the sent message, and still it has to stand after
  // it.
  persistChatError(taskId, { message: 'No connection', userText: '/play text:2', createdAt: 1 })
  const said = ['/play text:1 text', '/play text:2 error']
  expect((await show(taskId)).says()).toEqual(said)
  await sendMessage(taskId, message('/play text:3'))
  releaseAll()
  expect((await show(taskId)).says()).toEqual([...said, '/play text:3 text'])
})

test('one that was typed again stays unsent beside the other, which may have had other files', async () => {
  const taskId = beginTask()
  vi.spyOn(window.api.sandbox, 'prompt').mockRejectedValueOnce(new Error('cut off'))
  await sendMessage(taskId, message('/play text:1', { attachments: [file] }))
  // The history now has these words once, but from this second message, so they must not pass for
  // the receipt of the first, which had a file.
  await sendMessage(taskId, message('/play text:1'))
  const said = ['/play text:1 error', '/play text:1 text']
  expect((await show(taskId)).says()).toEqual(said)
  releaseAll()
  expect((await show(taskId)).says()).toEqual(said)
})

test('one stays unsent when an earlier turn of the same words is repeated', async () => {
  const taskId = beginTask()
  await sendMessage(taskId, message('/play text:1'))
  vi.spyOn(window.api.sandbox, 'prompt').mockRejectedValueOnce(new Error('cut off'))
  // The two spaces tell this message apart in what says returns. Repeating the first turn puts the
  // same words into the history again, and that must not settle this one.
  await sendMessage(taskId, message('/play  text:1', { attachments: [file] }))
  const { workspace, says } = await show(taskId)
  await repeatTurn(taskId, workspace, workspace.turns[0]!, null)
  const said = ['/play text:1 text', '/play  text:1 error', '/play text:1 text']
  expect(says()).toEqual(said)
  releaseAll()
  expect((await show(taskId)).says()).toEqual(said)
})

test('one whose files could not be prepared anew is found by later pages', async () => {
  const taskId = beginTask()
  vi.spyOn(window.api.sandbox, 'prompt').mockRejectedValueOnce(new Error('cut off'))
  await sendMessage(taskId, message('/play text:1', { attachments: [file] }))
  const { workspace, says } = await show(taskId)
  // The first sending has already uploaded its file, so this failure hits the upload that resend
  // makes.
  vi.spyOn(window.api, 'uploadAttachmentToVambo').mockRejectedValueOnce(new Error('No room'))
  const { left } = unsentOf(taskId, workspace)
  const reason = () => left[0]!.turn.blocks
  const [shown, before] = [says(), reason()]
  await resend(taskId, workspace, left[0]!)
  // A failed resend does not reject; it leaves the turn and its reason as they were.
  expect([says(), reason()]).toEqual([shown, before])
  releaseAll()
  const again = await show(taskId)
  expect(again.says()).toEqual(shown)
  const { message: why } = before[0] as { message: string }
  // The reason is still that of the lost prompt, not the "No room" of the later upload.
  expect(unsentOf(taskId, again.workspace).left[0]!.turn.blocks).toMatchObject([{ message: why }])
})

test('one is there at once for an author who signs out while its file is uploaded, and in again', async () => {
  const taskId = beginTask()
  const uploads = vi.spyOn(window.api, 'uploadAttachmentToVambo')
  // An upload that never ends holds the message at this step, before any prompt goes out.
  uploads.mockReturnValueOnce(new Promise(() => {}))
  const sent = sendMessage(taskId, message('/play text:1', { attachments: [file] }))
  await vi.waitFor(() => expect(uploads).toHaveBeenCalled())
  releaseAll()
  const { workspace, says } = await show(taskId)
  expect(says()).toEqual(['/play text:1 error'])
  // Settles although the upload never does, so releasing the page has to end the sending as well.
  await sent
  await resend(taskId, workspace, unsentOf(taskId, workspace).left[0]!)
  expect(says()).toEqual(['/play text:1 text'])
})

test('one that its author stopped before the agent was heard has not failed, also for later pages', async () => {
  const taskId = beginTask()
  // Taken for its type alone, which the promise below needs.
  const { prompt } = window.api.sandbox
  const isAsked = new Promise<void>((resolve) => {
    vi.spyOn(window.api.sandbox, 'prompt').mockImplementationOnce(() => {
      resolve()
      // The agent stays silent for good, so nothing but the abort can end this turn.
      return new Promise<Awaited<ReturnType<typeof prompt>>>(() => {})
    })
  })
  const answered = sendMessage(taskId, message('/play text:1'))
  const { workspace, says } = await show(taskId)
  // The abort has to wait until the prompt was really called, or it would test a message that was
  // still being prepared.
  await isAsked
  await workspace.abort()
  await answered
  expect(says()).toEqual(['/play text:1'])
  releaseAll()
  expect((await show(taskId)).says()).toEqual(['/play text:1'])
  expect(useTaskStore().getById(taskId)!.status).toBe('completed')
})

test('a message taken back into the composer is kept until that sends it or is emptied', async () => {
  const taskId = beginTask()
  const { loadUnsentMessages } = window.api.chatCache
  const stored = async () => (await loadUnsentMessages(taskId)).length
  // Keeps the agent busy, so that the two messages after it stay in the queue.
  const running = sendMessage(taskId, message('/play slow:60000'))
  for (const text of ['one', 'two']) enqueue(taskId, message(text))
  returnQueuedMessages()
  // At least two, since the running message may have a record of its own besides those of the
  // queue.
  await vi.waitFor(async () => expect(await stored()).toBeGreaterThanOrEqual(2))
  // Read before the draft is cleared, because it names the records that the next message replaces.
  const { returned: replaces } = useHomeComposerStore().getChatInputDraft(taskId)!
  useHomeComposerStore().clearChatInputDraft(taskId)
  releaseAll()
  await running
  const { says } = await show(taskId)
  // The running prompt begins with /play, so what is left would be the returned messages. None may
  // show as a turn while the composer has them.
  const before = says().filter((text) => !text.startsWith('/play'))
  await sendMessage(taskId, message('/play text:1', { replaces }))
  expect([before, says().at(-1)]).toEqual([[], '/play text:1 text'])
  const prompts = async () =>
    (await loadUnsentMessages(taskId)).map((one) => 'prompt' in one && one.prompt)
  await expect.poll(prompts).not.toContain('one')
})
