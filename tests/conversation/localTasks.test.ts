/*
 * Runs tasks whose agent works in a runtime on this machine, and follows them through approvals,
 * questions, restarts and the sudden death of that runtime. Chats are opened on tasks of the
 * store, messages are sent as plays, and the turns are then compared as short lines, one list for
 * each turn. A chat opened again on the same task has to rebuild its turns from what the runtime
 * remembers. All tests share one host, so each creates its own tasks, and a killed runtime has to
 * be replaced before the next message can be answered.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { ApprovalBlockRecord } from '../../src/renderer/conversation/chatTurn'
import { getLocalDeps } from '../../src/main/services/localRuntime/localTasks'
import { disposeSandboxService } from '../../src/main/app/sandboxService'
import { useTaskStore } from '../../src/renderer/tasks/useTaskStore'
import { startConversations } from '../support/conversation'

const { open, host } = await startConversations({ hasRuntime: true })

type Chat = ReturnType<typeof open>

const openTask = () => open(useTaskStore().create({ title: '', taskType: 'local' }).id)

/** The page starts anew, and has only what the runtime remembers. */
async function openAgain({ taskId }: Chat): Promise<Chat> {
  const chat = open(taskId)
  await chat.ensureSession({}, { replaceLocalHistory: true })
  return chat
}

/** What the agent wants to do, once it asks. */
const asked = (chat: Chat): Promise<ApprovalBlockRecord> =>
  vi.waitUntil(() =>
    chat.turns
      .flatMap(({ blocks }) => blocks)
      .filter((block) => block.type === 'approval')
      .find(({ status }) => status === 'waiting'),
  )

/**
 * Ready as soon as the last turn has a first block, which tells that the agent has begun and can
 * be stopped or killed in the middle of its answer.
 */
const isAnswering = (chat: Chat) =>
  vi.waitFor(() => expect(chat.turns.at(-1)?.blocks).not.toHaveLength(0))

function killRuntime(): void {
  const record = path.join(host.shell.paths.home, '.corvale/run/host.pid')
  // SIGKILL can not be caught, so the runtime has no chance to say goodbye or to end its turns.
  process.kill(JSON.parse(readFileSync(record, 'utf8')).pid, 'SIGKILL')
}

// Each row has the play, the decision, the line of the tool, the reason given in the request and
// the last line of the turn. A string for the last line must match whole, a pattern only in part.
test.each([
  ['command:echo:hello', 'allow', 'execute completed', 'echo hello', 'text: hello\n'],
  ['command:echo:hello', 'deny', 'execute failed', 'echo hello', 'text: The user refused this.'],
  ['review', 'allow', 'other completed', '画出草图', /approved the plan/],
  ['review', 'deny', 'other failed', '画出草图', /wants another plan/],
  ['subagent:command:echo:hi', 'allow', 'other completed', 'echo hi', 'text: hi\n'],
] as const)('of "%s" the user decides to %s', async (play, decision, tool, reason, answer) => {
  const chat = openTask()
  // Not awaited yet, because the turn stands still until the request below is decided.
  const sent = chat.send(`/play ${play}`)
  const request = await asked(chat)
  expect(request.reason).toContain(reason)
  await chat.handleApproval(request.requestId, decision)
  await sent
  const told = chat.told()[0]!
  expect(told).toContain(tool)
  expect(told.at(-1)).toEqual(typeof answer === 'string' ? answer : expect.stringMatching(answer))
})

test('a task changes files of its folder, asks, and is the same after a restart', async () => {
  const chat = openTask()
  await chat.send('/play artifact')
  const folder = path.join(host.shell.paths.userData, 'tasks', chat.taskId)
  expect(readFileSync(path.join(folder, 'practice/poster.svg'), 'utf8')).toContain('<svg')
  const sent = chat.send('/play question')
  const question = await vi.waitUntil(() => chat.waitingAskUserBlock.value)
  await chat.handleAnswer(question.id, { style: 'plain' })
  await sent
  // Ends the service behind the page, so that the chat opened next can not live on anything it
  // held in memory.
  await disposeSandboxService()

  const again = await openAgain(chat)
  const past = [
    ['/play artifact (completed)', 'edit completed'],
    ['/play question (completed)', expect.stringMatching(/answered: .*plain/), 'text: 收到：plain'],
  ]
  expect(again.told()).toEqual(past)
  await again.send('/play text:1x3')
  // The restored turns are not only shown: the conversation goes on behind them.
  expect(again.told()).toEqual([...past, ['/play text:1x3 (completed)', 'text: 0 ·']])
})

test('two tasks work side by side, and one that is stopped answers again at once', async () => {
  const [one, other] = [openTask(), openTask()]
  const stopped = one.send('/play slow:60000')
  const answered = other.send('/play slow:400')
  await isAnswering(one)
  await one.abort()
  // The new message goes out as soon as the abort returns, without waiting for the stopped turn to
  // settle. The other task keeps its own slow turn and must end as completed.
  await Promise.all([stopped, one.send('/play text:1x3'), answered])
  expect(one.told()).toEqual([
    ['/play slow:60000 (cancelled)', expect.stringMatching(/^text: \.+$/)],
    ['/play text:1x3 (completed)', 'text: 0 ·'],
  ])
  expect(other.told()).toEqual([
    ['/play slow:400 (completed)', expect.stringMatching(/^text: \.+$/)],
  ])
})

test('models are not changed while one of them answers, nor do they answer meanwhile', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const chat = openTask()
  const runtime = await getLocalDeps().getRuntime()
  const sent = chat.send('/play slow:60000')
  await isAnswering(chat)
  // A change of the models is refused while a turn is being answered, here the slow one.
  await expect(runtime.withModelConfiguration(async () => {})).rejects.toThrow('正在生成')
  await Promise.all([chat.abort(), sent])
  // The message is sent from inside the change, so it meets the lock from the other side and is
  // refused as well.
  await runtime.withModelConfiguration(() =>
    expect(chat.send('/play text:1')).rejects.toThrow('正在更新模型配置'),
  )
  await chat.send('/play text:1')
  // One outcome for each message sent, and the refused one counts as an error. The last shows that
  // the lock was given back.
  expect(chat.outcomes).toEqual(['cancelled', 'error', 'end_turn'])
})

test('a task that is removed leaves no agent at work', async () => {
  const chat = openTask()
  const sent = chat.send('/play slow:60000')
  await isAnswering(chat)
  // Removing the task has to end its running turn too; otherwise the next line would wait out the
  // whole minute.
  await window.api.sandbox.removeSession(chat.taskId)
  await sent
  const runtime = await getLocalDeps().getRuntime()
  // Asks the runtime itself, since the page could have forgotten the session while the agent still
  // worked.
  const { sessions } = await runtime.callRpc('session/list', { _request: {} })
  expect(sessions.filter(({ running }) => running)).toEqual([])
})

test('what an agent waits for is asked again when the page was loaded anew', async () => {
  const chat = openTask()
  void chat.send('/play command:echo:hello')
  const { requestId } = await asked(chat)
  // The first chat stops listening, so the request can reach the user only through the chat opened
  // next.
  chat.dispose()
  const again = await openAgain(chat)
  // The same id means that the waiting request was shown again and not a second one made, so the
  // decision reaches the agent that asks.
  expect((await asked(again)).requestId).toBe(requestId)
  await again.handleApproval(requestId, 'allow')
  await vi.waitFor(() => expect(again.told()[0]!.at(-1)).toBe('text: hello\n'))
})

test('a runtime that dies fails its turns at once, and the next message finds another', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const chat = openTask()
  await chat.send('/play text:1x3')
  const sent = chat.send('/play text:9x9 command:echo:hello')
  // The runtime dies with a request still open, which leaves a command that was neither allowed
  // nor refused.
  await asked(chat)
  killRuntime()
  await expect(sent).rejects.toThrow('本地服务异常')
  // The chat that lived through it still shows the request. After reopening, the same place holds
  // a failed command and an error.
  expect(chat.told()[1]).toContain('approval')
  await chat.send('/play text:1x3')

  // The play text:9x9 gives nine pieces numbered 0 to 8, so the pattern asks for the first and the
  // last.
  const shown = [/^text: 0 .*8 /, 'execute failed', /^error/]
  expect((await openAgain(chat)).told()).toEqual([
    ['/play text:1x3 (completed)', 'text: 0 ·'],
    [
      '/play text:9x9 command:echo:hello (error)',
      ...shown.map((one) => expect.stringMatching(one)),
    ],
    ['/play text:1x3 (completed)', 'text: 0 ·'],
  ])
})

test('a page that was opened anew hears of it when the runtime dies that still answers', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const chat = openTask()
  const sent = chat.send('/play slow:60000').catch(() => {})
  await isAnswering(chat)
  const again = await openAgain(chat)
  // The reopened chat did not send the message, yet it knows that a turn is running. The death of
  // the runtime has to end that state too.
  expect(again.isPrompting.value).toBe(true)
  killRuntime()
  await vi.waitFor(() => expect(again.isPrompting.value).toBe(false))
  expect(again.told()[0]!.at(-1)).toMatch(/^error/)
  await sent
})

test('a message that comes as the runtime dies is answered by the next one', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const chat = openTask()
  await chat.send('/play text:1x3')
  // Nothing waits for the process to be gone, so the message may still meet the old runtime. It
  // must end normally all the same, without an error to the user.
  killRuntime()
  await chat.send('/play text:1x3')
  expect(chat.outcomes).toEqual(['end_turn', 'end_turn'])
})

test('a file that is on its way as the runtime dies reaches the next one', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const chat = openTask()
  await chat.send('/play text:1x3')
  const folder = path.join(host.shell.paths.userData, 'tasks', chat.taskId, 'attachments')
  mkdirSync(folder, { recursive: true })
  const uri = path.join(folder, 'brief.txt')
  writeFileSync(uri, 'A poster')
  killRuntime()
  const file = { type: 'resource_link' as const, name: 'brief.txt', uri }
  await chat.send('Look', { contentBlocks: [file, { type: 'text', text: 'Look' }] })
  // The agent has read the file: "A poster" is eight bytes long.
  expect(chat.told()[1]!.join()).toMatch(/brief\.txt.*8 B/s)
})

test('a silent turn is given up, but not while the user is asked in any task', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // Shortens the time a turn may stay silent to two seconds. It is put back after the test even if
  // an expectation fails.
  vi.stubEnv('CORVALE_LOCAL_TURN_IDLE_MS', '2000')
  onTestFinished(() => void vi.unstubAllEnvs())
  const [silent, asking] = [openTask(), openTask()]
  const answered = asking.send('/play question')
  const question = await vi.waitUntil(() => asking.waitingAskUserBlock.value)
  // The expectation is attached at once, so the rejection is already handled if it comes during
  // the wait below.
  const givenUp = expect(silent.send('/play silence')).rejects.toThrow()
  // Twice the allowed silence passes. The silent turn must survive it, because a question is open
  // in the other task.
  await wait(4_000)
  expect(silent.turns[0]!.status).not.toBe('error')
  // With the question answered nothing holds the limit back any more, and the silent turn is given
  // up.
  await asking.handleAnswer(question.id, { style: 'plain' })
  await answered
  expect(asking.turns[0]!.status).toBe('completed')
  await givenUp
  expect(silent.turns[0]!.status).toBe('error')
  // From here on a busy machine may be as silent as it has to.
  vi.unstubAllEnvs()
  await silent.send('/play text:1x3')
})

test('a task that once had to go to the cloud goes on there', async () => {
  const tasks = useTaskStore()
  const { id } = tasks.create({ title: '', taskType: 'cloud' })
  await open(id).send('/play text:1x3')
  // Sets the stored type to local although the history lies in the cloud, and opening the task has
  // to set it right again.
  tasks.update(id, { taskType: 'local' })
  const chat = await openAgain(open(id))
  expect(tasks.getById(id)!.taskType).toBe('cloud')
  expect(chat.told()).toEqual([['/play text:1x3 (completed)', 'text: 0 ·']])
})
