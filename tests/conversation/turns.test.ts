/*
 * Follows single turns from the moment of sending to their outcome: answered, refused, failed or
 * stopped. After nearly every failure another message goes through the same conversation, to show
 * that nothing of the broken turn blocks the next. `told` gives the visible lines, `outcomes` how
 * the turns ended, and `sendError` together with the stored snapshot what is kept of a failure.
 */
import { expect, test, vi } from 'vitest'
import type { Faults } from '../../services/faults'
import { loadPersistedChatError } from '../../src/renderer/conversation/diagnostics/chatErrorSnapshot'
import { t } from '../../src/renderer/i18n'
import { sendPushEvent } from '../../src/main/services/ipc/push'
import { getMainWindow } from '../../src/main/services/sandbox/serviceConfig'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'
import { letTimeFly, startConversations } from '../support/conversation'

const { open, workplace } = await startConversations()

const SENT = '/play text:1x1'

test('a message is shown at once, and its answer streams in and ends', async () => {
  const chat = open()
  // Not awaited, because the checks below look at what `send` sets before its first pause. The
  // turn is already visible and prompting, but the prompt has not been sent.
  const answered = chat.send('/play thinking text:3x4')
  expect(chat.told()).toEqual([['/play thinking text:3x4 (streaming)']])
  expect([chat.isPrompting.value, chat.isPromptSent.value]).toEqual([true, false])
  await answered
  // `text:3x4` comes back as three numbered pieces, each filled up to four characters, joined in
  // one block.
  expect(chat.told()).toEqual([
    [
      '/play thinking text:3x4 (completed)',
      'thinking: 先看看任务的要求，再决定需要哪些文件，最后给出结果。',
      'text: 0 ··1 ··2 ··',
    ],
  ])
  expect([chat.isPrompting.value, ...chat.outcomes]).toEqual([false, 'end_turn'])
})

// The same stop can end differently: `stop:max_tokens` alone is an error, but after `text:1x1` it
// is an ordinary `end_turn` that shows only the text.
test.each([
  ['stop:max_tokens', 'error', ['error max_tokens']],
  ['text:1x1 stop:max_tokens', 'end_turn', ['text: 0 ']],
  ['stop:max_turn_requests', 'error', ['error max_turn_requests']],
  ['stop:refusal', 'error', ['error refusal']],
  ['refusal', 'error', ['error refusal']],
  ['text:1x1 error:out_of_order', 'error', ['text: 0 ', 'error error']],
])('a turn that plays "%s" ends as %s and shows %j', async (script, outcome, shown) => {
  const chat = open()
  await chat.send(`/play ${script}`)
  expect(chat.told()[0]!.slice(1)).toEqual(shown)
  expect(chat.outcomes).toEqual([outcome])
})

const times = 1
// Nothing takes a fault back between the two sends of the test. A row therefore needs a fault that
// the first send uses up, such as one with `times` at 1.
test.each<[string, Faults, string]>([
  [
    'sandbox that does not start',
    { sessionError: { code: -32006, message: 'no sandbox', times } },
    '沙箱环境初始化失败，请重试（错误码：-32006）',
  ],
  [
    'agent that can not be reached',
    { streamStatus: { status: 503, times } },
    '建立沙箱连接失败（ACP 连接被拒绝或已断开），请检查服务状态后重试',
  ],
  ['stream that is cut', { cutStreamAfter: 1 }, t('chat.errors.connectionClosed')],
  ['session that is gone', { promptNotFound: 1 }, t('chat.errors.sessionExpired')],
])('a %s is told in the turn, and the next message is answered', async (_name, fault, text) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const chat = open()
  workplace.faults().set(fault)
  // Here `send` rejects, while in the table above it resolves even for turns that end as an error.
  // A caller has to expect both.
  await expect(chat.send(SENT)).rejects.toThrow()
  expect(chat.sendError.value).toBe(text)
  expect(chat.turns).toMatchObject([{ status: 'error', blocks: [{ message: text }] }])
  expect(loadPersistedChatError(chat.taskId)).toMatchObject({ message: text, userText: SENT })
  await chat.send(SENT)
  expect(chat.told()[1]).toEqual([`${SENT} (completed)`, 'text: 0 '])
  // The stored error lives only until a message succeeds, so an old failure does not return with a
  // later visit.
  expect(loadPersistedChatError(chat.taskId)).toBeUndefined()
  expect(chat.outcomes).toEqual(['error', 'end_turn'])
})

test('an answer without end is stopped and says so, and the next message is answered', async () => {
  for (const level of ['error', 'warn'] as const)
    vi.spyOn(console, level).mockImplementation(() => {})
  const chat = open()
  const text = t('chat.errors.endlessAnswer')
  // Fifty pieces of 100,000 characters are five million in all. The turn has to be ended from this
  // side, with the error as its last block.
  await expect(chat.send('/play text:50x100000 silence')).rejects.toThrow()
  expect(chat.turns[0]!.blocks.at(-1)).toMatchObject({ type: 'error', message: text })
  await chat.send(SENT)
  expect(chat.told()[1]).toEqual([`${SENT} (completed)`, 'text: 0 '])
})

test.each([
  ['while it connects', 0],
  ['while the answer streams', 1],
])(
  'a turn is stopped %s, and the message sent right after it is answered',
  async (_when, count) => {
    const chat = open()
    const stopped = chat.send('/play slow:60000')
    // With a count of 0 this passes at once, so the stop comes before any answer. With 1 it waits
    // for the first block.
    await vi.waitFor(() => expect(chat.turns[0]!.blocks).toHaveLength(count))
    const cancelled = chat.abort()
    // Checked without awaiting `abort`: the turn counts as stopped immediately, whatever the agent
    // still does.
    expect([chat.turns[0]!.status, chat.isPrompting.value]).toEqual(['cancelled', false])
    const next = chat.send('/play slow:60000')
    await Promise.all([stopped, cancelled])
    // The first turn has settled by now, and its late end must not reset the state of the second,
    // which is already running.
    expect([chat.turns[1]!.status, chat.isPrompting.value]).toEqual(['streaming', true])
    await vi.waitFor(() => expect(chat.turns[1]!.blocks).toHaveLength(1))
    await letTimeFly(next)
    expect(chat.turns[1]).toMatchObject({ status: 'completed', blocks: [{ type: 'text' }] })
    expect(chat.outcomes).toEqual(['cancelled', 'end_turn'])
  },
)

test('a message that its agent tells of only after the stop is shown as stopped', async () => {
  const chat = open()
  await chat.send(SENT)
  const { sessionId } = await chat.ensureSession()
  const update = { sessionUpdate: 'user_message_chunk', content: { type: 'text', text: 'late' } }
  // Pushed straight from the main process for a session without a running turn. The message still
  // has to appear, but must not look as if an answer were on its way.
  sendPushEvent(getMainWindow(), 'sandbox:notification', { sessionId, update })
  await vi.waitFor(() => expect(chat.told()[1]).toEqual(['late (cancelled)']))
})

test('a task of this machine says that it can not run here', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { id } = useTaskStore().create({ title: '', taskType: 'local' })
  const chat = open(id)
  await expect(chat.send(SENT)).rejects.toThrow('本地任务不可用：缺少运行时清单')
  expect(chat.turns).toMatchObject([{ status: 'error', blocks: [{ type: 'error' }] }])
})
