/*
 * Tests the choice of a model, then the local dependencies as a whole over a fake runtime. `build`
 * wires `buildLocalDeps` to a factory that records the hooks and the `close` of each runtime it
 * makes, so a test can count runtimes, fire their hooks and see which one was closed. Clients come
 * from `clientFor` and act as a page would, while deferred promises hold an upload, a turn or a
 * stop open at the moment that a test is about.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import type { ZuvSessionRow } from '../../../../shared/localRuntime'
import type { SessionPlace } from '../../sandbox/sessionClient'
import { deferred } from '../deferred'
import type { Query, ZuvRuntimeHooks, ZuvRuntimeInstance } from '../instance/zuvRuntimeInstance'
import { buildLocalDeps } from './localDeps'
import { resolveSelection } from './resolveSelection'

vi.mock('../debugLog', () => ({ debugLog: () => {} }))

const MODELS = [
  { provider: 'a', model: 'one', label: 'One' },
  { provider: 'b', model: 'one', label: 'Other' },
  { provider: 'b', model: 'two', label: 'Two' },
]
// An expected string is compared with the chosen values joined by slashes, and a pattern means
// that choosing must throw. `one` is refused because both `a` and `b` offer it, while the label
// `Two` leads to `b/two`. With no models listed the wanted name is accepted, and `default` fills
// what it leaves out.
test.each([
  ['b/one', MODELS, 'b/one'],
  ['Two', MODELS, 'b/two'],
  ['', MODELS, 'a/one'],
  ['one', MODELS, /不唯一/],
  ['gone', MODELS, /不可用/],
  ['x/y/z', [], 'x/y/z'],
  ['x', [], 'default/x'],
  ['', [], 'default/default'],
])('"%s" of %j is %s', (wanted, models, expected) => {
  const choose = () => Object.values(resolveSelection(wanted, models)).join('/')
  if (typeof expected === 'string') expect(choose()).toBe(expected)
  else expect(choose).toThrow(expected)
})

let cwd: string
let sessionsDir: string
// A new folder for each test, so that sessions and attachments written by one are not found by
// another.
beforeEach(() => {
  cwd = mkdtempSync(path.join(os.tmpdir(), 'deps-'))
  sessionsDir = path.join(cwd, 'sessions')
})

/** The deps over runtimes that answer as told, newest last. */
function build(answers: object = {}) {
  // In order of creation. The methods in `fake` are shared by all runtimes, but each has its own
  // `close`, which shows which of them was shut down.
  const runtimes: Array<{ hooks: ZuvRuntimeHooks; close: () => void }> = []
  const fake = {
    query: vi.fn(async (_query: Query) => ({ ended: Promise.resolve() })),
    callRpc: vi.fn(async (..._call: unknown[]): Promise<object> => ({ groups: [] })),
    answerApproval: vi.fn(async () => {}),
    interrupt: vi.fn(async () => {}),
    uploadFileBinary: vi.fn(async () => ({ receiptId: 'r' })),
    getSessionId: () => 's',
    start: vi.fn(async () => {}),
    syncSearchConfig: async () => {},
    ...answers,
  }
  const deps = buildLocalDeps({
    createRuntime(hooks) {
      const close = vi.fn(async () => {})
      runtimes.push({ hooks, close })
      return { ...fake, close } as unknown as ZuvRuntimeInstance
    },
    sessionsDir,
    canvasAssetsRoot: cwd,
    resolveCwd: () => cwd,
    persistSessionId: async () => {},
    warn: () => {},
  })
  return { ...deps, fake, runtimes }
}

/**
 * Joins the content of all queries into one list, in the order in which they were sent.
 */
const sentBy = ({ query }: ReturnType<typeof build>['fake']) =>
  query.mock.calls.flatMap(([{ content }]) => content)

test('a message that is stopped while its attachments are prepared goes nowhere', async () => {
  const uploaded = deferred<object>()
  const uploadFileBinary = vi.fn(() => uploaded.promise)
  const { clientFor, fake } = build({ uploadFileBinary })
  writeFileSync(path.join(cwd, 'big.zip'), 'x')
  const client = clientFor('task')
  const sent = client.prompt([{ type: 'resource_link', uri: 'big.zip', name: 'big.zip' }])
  // Waits until the upload has begun, so that the cancel falls between the start of the
  // preparation and the query.
  await vi.waitFor(() => expect(uploadFileBinary).toHaveBeenCalled())
  await client.cancel()
  expect(await sent).toEqual({ stopReason: 'cancelled' })
  expect(await client.prompt('next')).toEqual({ stopReason: 'end_turn' })
  // The upload ends only after the next message has gone, which is when the stopped one could
  // still slip through.
  uploaded.resolve({ receiptId: 'r' })
  // Lets the promise callbacks that the upload released run before the queries are counted.
  await new Promise(setImmediate)
  expect(sentBy(fake)).toEqual([{ type: 'text', text: 'next' }])
})

test('a stop that failed holds up neither the next message nor what closes the task', async () => {
  const { clientFor, fake } = build()
  const client = clientFor('task')
  // Never resolved, so the first turn is still running on the runtime's side throughout the test.
  const turn = deferred()
  fake.query.mockResolvedValueOnce({ ended: turn.promise })
  const sent = client.prompt('first')
  await vi.waitFor(() => expect(fake.query).toHaveBeenCalled())
  fake.interrupt.mockRejectedValueOnce(new Error('no answer'))
  expect(await client.cancel()).toMatchObject({ ok: false })
  expect(await sent).toEqual({ stopReason: 'cancelled' })
  // Forgets the calls so far and keeps the behaviour, so the counts below start with the next
  // message.
  fake.interrupt.mockClear()
  expect(await client.prompt('next')).toEqual({ stopReason: 'end_turn' })
  // The first one still has to end.
  expect(fake.interrupt).toHaveBeenCalledOnce()

  const rest = deferred()
  fake.interrupt.mockReturnValueOnce(rest.promise)
  // Both are called before the first can finish, and the second may not report success while the
  // interrupt is still unanswered.
  const stops = [client.cancel(), client.cancel()]
  const isSecondOver = vi.fn()
  void stops[1]!.then(isSecondOver)
  await new Promise(setImmediate)
  expect(isSecondOver).not.toHaveBeenCalled()
  rest.resolve()
  await Promise.all(stops)
  // One call came from sending `next` and one from the pair of stops, which therefore share a
  // single interrupt.
  expect(fake.interrupt).toHaveBeenCalledTimes(2)
})

test('a picture that the model refuses goes once more as a file, and the next one as a picture again', async () => {
  const refusal = new Error('image prompts were not advertised by x')
  const { clientFor, fake } = build()
  // Only the first query is refused; the retry and the second prompt use the default answer, which
  // succeeds.
  fake.query.mockRejectedValueOnce(refusal)
  writeFileSync(path.join(cwd, 'a.png'), '\x89PNG\r\n\x1a\n', 'latin1')
  const client = clientFor('task')
  const picture = [{ type: 'image' as const, uri: 'a.png' }]
  await client.prompt(picture)
  await client.prompt(picture)
  // Two prompts make three queries: the refused picture, the same one as a file, and the second
  // picture. The refusal isn't remembered for later prompts.
  expect(sentBy(fake).map(({ type }) => type)).toEqual(['image', 'file', 'image'])
})

test('what no screen can ask is refused', async () => {
  const { getRuntime, runtimes, clientFor, fake } = build()
  await getRuntime()
  const request = { requestId: 'r', callId: '', toolUseId: '', toolName: 'bash', reason: 'rm' }
  const interaction = { kind: 'approval' as const, sessionId: 's', request }
  // No page has connected to `task`, so the approval must be answered with a refusal and not left
  // open.
  runtimes[0]!.hooks.onInteraction('task', interaction)
  await vi.waitFor(() => expect(fake.answerApproval).toHaveBeenCalledWith('r', false))

  const onNotification = vi.fn()
  await clientFor('task').connect({ onNotification } as unknown as SessionPlace)
  runtimes[0]!.hooks.onInteraction('task', interaction)
  expect(onNotification).toHaveBeenCalledOnce()
  // Still one call, the one from before: with a page listening, the request is shown and the
  // decision left to the user.
  expect(fake.answerApproval).toHaveBeenCalledOnce()
})

test('a runtime that fails is replaced, and takes no successor with it', async () => {
  const { getRuntime, runtimes, fake } = build()
  fake.start.mockRejectedValueOnce(new Error('no disk'))
  // Both callers wait for the same start and fail with it. The count of two below proves that they
  // made one runtime together and the later call made the other.
  await expect(Promise.all([getRuntime(), getRuntime()])).rejects.toThrow('no disk')
  await getRuntime()
  expect(runtimes).toHaveLength(2)
  // The first runtime is no longer the current one, so its late error must neither close the
  // second nor cause a third.
  runtimes[0]!.hooks.onFatalError(new Error('late'))
  await getRuntime()
  expect([runtimes.length, vi.mocked(runtimes[1]!.close).mock.calls.length]).toEqual([2, 0])
  // This time the current runtime fails, so it is closed and the next caller gets a new one.
  runtimes[1]!.hooks.onFatalError(new Error('gone'))
  await getRuntime()
  expect([runtimes.length, vi.mocked(runtimes[1]!.close).mock.calls.length]).toEqual([3, 1])
})

test('what a user leaves behind starts no second runtime beside that of the next one', async () => {
  const { getRuntime, runtimes, clientFor, dispose } = build()
  const client = clientFor('task')
  // Stopping and leaving only end something, so neither may start a runtime just to do so.
  await client.cancel()
  await client.disconnect()
  expect(runtimes).toHaveLength(0)
  await client.prompt('Draw')
  await dispose()
  // After `dispose` these two still resolve quietly, whereas a prompt needs a runtime and is
  // refused.
  await client.cancel()
  await client.disconnect()
  await expect(client.prompt('Draw')).rejects.toThrow('已停止')
  await expect(getRuntime()).rejects.toThrow('已停止')
  expect(runtimes).toHaveLength(1)
})

test('the newest past of a folder is found again', async () => {
  // Writes a stored session to disk along with the row, since a row without one is not accepted.
  const row = (id: string, changes: Partial<ZuvSessionRow> = {}) => {
    mkdirSync(path.join(sessionsDir, 'group', id), { recursive: true })
    writeFileSync(path.join(sessionsDir, 'group', id, 'session.v4.jsonl.zstd'), '')
    return { id, title: '', cwd, updatedAt: 1, blank: false, running: false, ...changes }
  }
  // The four rows that must be left out are all newer than `new`, so any of them would win if its
  // filter failed. `lost` has a valid row, but only the folder `kept` was written.
  const rows = [
    row('old'),
    row('new', { updatedAt: 2 }),
    row('other', { updatedAt: 3, cwd: '/elsewhere' }),
    row('blank', { updatedAt: 3, blank: true }),
    row('child', { updatedAt: 3, parentSessionId: 'new' }),
    { ...row('kept'), id: 'lost', updatedAt: 3 },
  ]
  const { findSession, fake } = build()
  // `new` is on the second page, so finding it shows that the cursor was followed.
  fake.callRpc
    .mockResolvedValueOnce({ sessions: rows.slice(0, 1), nextCursor: 'c' })
    .mockResolvedValueOnce({ sessions: rows.slice(1) })
  expect(await findSession('task')).toBe('new')
  // Every page now names `c` as the next one, so the second page repeats it and the search stops.
  fake.callRpc.mockResolvedValue({ sessions: [], nextCursor: 'c' })
  await expect(findSession('task')).rejects.toThrow('游标重复')
})
