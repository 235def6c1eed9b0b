/*
 * Checks what survives when a conversation is reopened, cut off, taken back to a checkpoint or
 * given another session or sandbox. Most tests record what was told, break or replace the
 * connection, and compare with what the next conversation of the same task tells. The tests share
 * one sandbox service, so files and checkpoints are looked up by task or by message.
 */
import { expect, test, vi } from 'vitest'
import { t } from '../../src/renderer/i18n'
import { letTimeFly, reopen, startConversations } from '../support/conversation'

const { open, workplace } = await startConversations()

/**
 * Both helpers use the same path and pass the task along. Whether the file can still be read later
 * shows whether the sandbox's content was kept.
 */
const workspaceOf = (taskId: string) => ({
  write: (text: string) => window.api.sandbox.writeFile('/workspace/plan.md', text, taskId),
  read: () => window.api.sandbox.readFileContent('/workspace/plan.md', taskId),
})

test('a conversation comes back in place of its cached copy, each turn once', async () => {
  const chat = open()
  await chat.send('/play thinking text:2x3')
  await chat.send('/play stop:refusal')
  const told = chat.told()
  // The service now repeats the history, so equal lines afterwards prove that repeated turns are
  // not added twice.
  workplace.faults().set({ repeatHistory: true })
  const again = await reopen(open, chat)
  expect(again.told()).toEqual(told)
  expect(again.turns.every((turn) => turn.isHistory)).toBe(true)
  await again.send('/play text:1x1')
  expect(again.told()).toHaveLength(3)
})

test('nobody finds half of a long past, neither the view nor a user who goes on at once', async () => {
  const chat = open()
  for (const text of ['1x1', '2x1', '3x1']) await chat.send(`/play text:${text}`)
  const told = chat.told()
  const ids = chat.turns.map(({ id }) => id)
  chat.dispose()
  await window.api.sandbox.disconnect(chat.taskId)

  const again = open(chat.taskId)
  // The round trip through JSON gives the new conversation plain copies, so it shares no objects
  // with the one that was disposed.
  again.hydrateFromCache(JSON.parse(JSON.stringify(chat.turns)))
  let now = 0
  // Every read moves the clock on by 100 ms, giving 100, then 200. Work that is timed by it seems
  // slow, which lets the test catch the load with two of its three turns in place.
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (now += 100))
  const opened = again.ensureSession({}, { replaceLocalHistory: true })
  // Polled each millisecond, because the state with exactly two turns may be gone before a slower
  // poll looks.
  await vi.waitFor(() => expect(again.turns).toHaveLength(2), { interval: 1 })
  clock.mockRestore()
  // `turns` is at two here while the view already has three: it must not shrink during the load.
  expect(again.shownTurns.value).toHaveLength(3)
  const sent = again.send('/play text:1x1')
  // Nothing is awaited after `send`, so the old turns must be complete by the time it returns its
  // promise. Otherwise the new message could land in the middle of the past.
  expect(again.told().slice(0, 3)).toEqual(told)
  expect(again.shownTurns.value.map(({ id }) => id).slice(0, 3)).toEqual(ids)
  await Promise.all([opened, sent])
  expect(again.told()).toHaveLength(4)
})

test('an answer that is still being written goes on where the page left it', async () => {
  const chat = open()
  void chat.send('/play slow:60000')
  await vi.waitFor(() => expect(chat.turns[0]!.blocks).toHaveLength(1))
  const again = await reopen(open, chat)
  await vi.waitFor(() => expect(again.isPrompting.value).toBe(true))
  const written = () => again.told()[0]![1]!.length
  const before = written()
  // Growth beyond what was there at the first look shows that new text still arrives, not merely
  // that the old text was restored.
  await vi.waitFor(() => expect(written()).toBeGreaterThan(before + 3))
  await letTimeFly(vi.waitFor(() => expect(again.isPrompting.value).toBe(false)))
  expect(again.turns).toMatchObject([{ status: 'completed', blocks: [{ type: 'text' }] }])
})

test('an answer that this page only follows stops when its connection goes, and then goes on', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const chat = open()
  void chat.send('/play slow:60000')
  await vi.waitFor(() => expect(chat.turns[0]!.blocks).toHaveLength(1))
  const again = await reopen(open, chat)
  await vi.waitFor(() => expect(again.isPrompting.value).toBe(true))
  workplace.faults().set({ cutStreamAfter: 0 })
  await vi.waitFor(() => expect(again.isPrompting.value).toBe(false))
  // Only the last line is compared, since text written before the cut may stand above it.
  expect(again.told()[0]!.at(-1)).toBe('error connection_closed')
  expect(again.isBehind.value).toBe(true)
  await again.ensureSession({}, { replaceLocalHistory: true })
  // The pattern allows exactly one block, so the connection error must have gone and the text must
  // not be doubled.
  expect(again.turns).toMatchObject([{ status: 'streaming', blocks: [{ type: 'text' }] }])
  expect([again.isBehind.value, again.isPrompting.value]).toEqual([false, true])
})

test('after a return to a checkpoint the turns stay, and the next answer is whole', async () => {
  const chat = open()
  await chat.send('/play text:3x2')
  const { write, read } = workspaceOf(chat.taskId)
  const sandboxId = await chat.getSandboxIdForRestore()
  // All tasks share the sandbox, and each of their turns leaves a checkpoint.
  const { checkpointId } = await vi.waitFor(async () => {
    const { versions } = await window.api.sandbox.listCheckpoints({ sandboxId })
    // The message is the only mark by which this checkpoint is found, so no other test on the
    // shared sandbox should send the same one.
    const own = versions.find(({ description }) => description === '/play text:3x2')
    expect(own).toBeDefined()
    return own!
  })
  // Written after the checkpoint was taken, so the return has to remove it and reading it must
  // fail.
  await write('later')
  expect(await chat.restoreToCheckpoint(checkpointId)).toMatchObject({
    kind: 'restored',
    skillsLost: false,
  })
  await expect(read()).rejects.toThrow()
  await chat.send('/play text:3x2')
  // The offsets of the new session are those that the old one had.
  expect(chat.told().map(([, text]) => text)).toEqual(['text: 0 1 2 ', 'text: 0 1 2 '])
})

test('a session that is lost while it talks is replaced when the user goes on, in its sandbox', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const chat = open()
  const { write, read } = workspaceOf(chat.taskId)
  await chat.send('/play text:1')
  await write('kept')
  const sessionError = { code: -32603, message: 'session not bound', times: 1 }
  // Neither fault is taken back by hand. The failed `send` and the renewal have to use them up, or
  // the last message could not be answered.
  workplace.faults().set({ promptNotFound: 1, sessionError })
  await expect(chat.send('/play text:2')).rejects.toThrow()
  const renew = { type: 'retry', label: t('chat.shell.action.rebuildSession') }
  expect(chat.turns.at(-1)!.blocks).toMatchObject([{ type: 'error', action: renew }])
  await chat.send('/play text:1x1')
  expect(chat.told().map(([asked]) => asked)).toEqual([
    '/play text:1 (completed)',
    '/play text:2 (error)',
    '/play text:1x1 (completed)',
  ])
  // The file is still there, so only the session was replaced. A new sandbox would not have it.
  expect(await read()).toBe('kept')
})

test('a task that is given a new sandbox begins anew', async () => {
  const chat = open()
  await chat.send('/play text:1')
  const before = await chat.getSandboxIdForRestore()
  const onSkillsCleared = vi.fn()
  await chat.rebuildWithNewSandbox({ onSkillsCleared })
  expect([chat.turns, onSkillsCleared.mock.calls.length]).toEqual([[], 1])
  await chat.send('/play text:1x1')
  expect(chat.told()).toEqual([['/play text:1x1 (completed)', 'text: 0 ']])
  expect(await chat.getSandboxIdForRestore()).not.toBe(before)
})
