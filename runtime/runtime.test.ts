/*
 * Runs built runtimes as separate processes and checks what their clients are told: followed
 * events, streamed text, lists, the control stream and HTTP statuses. A session's say resolves
 * with how the turn ended, also for a cancelled or failed one, while its content is read from what
 * was followed. Turns that would go on for long are kept as promises, watched until they have
 * visibly begun, then cancelled and awaited.
 */
import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { expect, test } from 'vitest'
import { buildRuntime } from './testing/runtimeChild'
import { connectRuntime } from './testing/runtimeClient'

const runtime = await buildRuntime()

test('an answer streams, and is there again in another run', async () => {
  const { home, child, session } = await runtime.open()
  expect(await session.say('/play thinking text:3x4')).toEqual({ kind: 'end_turn' })
  // 3x4 asks for three pieces of four characters, each starting with its number: "0 ··", "1 ··"
  // and "2 ··".
  const text = '0 ··1 ··2 ··'
  // Just the end is compared, because thinking may have been streamed ahead of the text.
  expect(session.streamed()).toMatch(new RegExp(`${text}$`))
  // A killed process can't save anything on its way out, so what the next run finds in the same
  // home was written while the turn went on.
  child.kill('SIGKILL')

  const again = await connectRuntime((await runtime.start(home)).address)
  const past = again.follow(session.sessionId)
  const answer = await again.until(() => past.events('assistant/message')[0])
  expect(answer.data.message!.content).toEqual([
    { type: 'reasoning', text: expect.stringContaining('先看看') },
    { type: 'text', text },
  ])
  expect(await past.say('/play text:1x1')).toEqual({ kind: 'end_turn' })
})

test('files are written in the working folder, and named by their place in it', async () => {
  const { session, cwd } = await runtime.open()
  await session.say('/play tools')
  const calls = session
    .events('tool/call')
    .map(({ data }) => [data.name, JSON.parse(data.arguments)])
  expect(calls.slice(0, 3)).toEqual([
    ['write', { file_path: 'practice/notes.md', content: '# Notes\n\nfirst\n' }],
    ['edit', { file_path: 'practice/notes.md', old_string: 'first', new_string: 'second' }],
    ['read', { file_path: 'practice/notes.md' }],
  ])
  const results = session.events('tool/result').map(({ data }) => data.message.content[0]?.text)
  // Results 0 and 1 belong to the write and the edit. Result 2 is the read, which shows the edited
  // text, and result 3 names the file by its place in the folder.
  expect(results.slice(2, 4)).toEqual(['# Notes\n\nsecond\n', 'practice/notes.md'])
  await session.say(`新建 ${cwd}/a.md 内容：hello`)
  expect(readFileSync(path.join(cwd, 'a.md'), 'utf8')).toBe('hello\n')
  // The path was given in full, yet the recorded call holds the short name.
  expect(JSON.parse(session.events('tool/call').at(-1)!.data.arguments).file_path).toBe('a.md')
})

test.each([
  ['Hello', /settings page/],
  ['你好', /设置页/],
])('who has no model yet hears where to add one: %s', async (greeting, place) => {
  const { session } = await runtime.open()
  await session.say(greeting)
  expect(session.streamed()).toMatch(place)
  expect(session.streamed()).not.toContain('AGENT_MODEL')
})

test('a follower who comes late reads what is being written, and goes on from there', async () => {
  const { session, client, address } = await runtime.open()
  const turn = session.say('/play slow:60000')
  // More than three characters are awaited so that the second client joins in the middle of the
  // answer. The callback turns false into undefined, which stands for nothing to see yet.
  await client.until(() => session.streamed().length > 3 || undefined)
  const second = await connectRuntime(address)
  const { items, streamed } = second.follow(session.sessionId)
  const [snapshot] = await second.until(() => (items.length > 2 ? items : undefined))
  if (snapshot?.type !== 'snapshot') throw new Error('The past comes first')
  // The unfinished answer is the last record of the snapshot and carries the pieces streamed so
  // far.
  const attempt = snapshot.records.at(-1)!.event
  if (attempt.type !== 'assistant/attempt') throw new Error('The answer is being written')
  await client.call('session/cancel', { request: { sessionId: session.sessionId } })
  await turn
  const before = attempt.data.stream.map(({ chunk }) => chunk.text).join('')
  // The second client has a connection of its own and may lag behind the first, so an event has to
  // reach it before the texts are compared.
  await second.until(() => items.find((item) => item.type === 'event') && items)
  // Snapshot and later pieces must join without a gap or a repeat.
  expect(before + streamed()).toBe(session.streamed())
  const next = items.find((item) => item.type === 'assistant-stream')
  // A snapshot at revision 7 has to be followed by a frame with revision 8; a higher one would
  // mean that something was lost in between.
  expect(next).toMatchObject({
    frame: {
      attemptId: attempt.data.attemptId,
      revision: snapshot.assistantStream.revision + 1,
    },
  })
})

test('a stopped turn ends, and the next one is answered', async () => {
  const { session, client } = await runtime.open()
  const turn = session.say('/play silence')
  // Once the message is recorded the turn has begun, so the cancel has something to stop.
  await client.until(() => session.events('user/message')[0])
  const { sessionId } = session
  await client.call('session/cancel', { request: { sessionId } })
  expect(await turn).toEqual({ kind: 'cancelled' })
  expect(await session.say('/play error:429:Slow')).toEqual({
    kind: 'error',
    failure: { message: '429:Slow' },
  })
})

test('lists tell what each session is about, whether it runs or not', async () => {
  const { session, client, cwd } = await runtime.open()
  const list = async () => (await client.call('session/list', { _request: {} })).sessions
  expect(await list()).toMatchObject([{ id: session.sessionId, cwd, blank: true, running: false }])
  // The first line becomes the title; the second sets what the model plays.
  const turn = session.say('画一张海报\n/play slow:60000')
  await client.until(() => session.streamed() || undefined)
  expect(await list()).toMatchObject([{ title: '画一张海报', blank: false, running: true }])
  await client.call('session/cancel', { request: { sessionId: session.sessionId } })
  await turn
})

test('how full the memory of a model is, is told to all', async () => {
  const { session, client } = await runtime.open()
  const pressure = { pressureTokens: 12_000, contextWindow: 200_000 }
  // Listening starts before the turn, which is why the baseline is empty and the pressure comes as
  // a change.
  const control = client.listen('control', 'session/control', {})
  await session.say('/play usage')
  const { sessionId } = session
  expect(control).toEqual([
    { type: 'baseline', value: { projections: {} } },
    { type: 'projection', sessionId, key: 'contextPressure', value: pressure },
  ])
  // Whoever follows afterwards gets the same value with the first item instead.
  const { items } = client.follow(sessionId)
  expect(await client.until(() => items[0])).toMatchObject({
    projections: { values: { contextPressure: pressure } },
  })
})

test('only whoever holds the token is served, and only while the program lives', async () => {
  const { address, client, child } = await runtime.open()
  const { origin } = address
  const ask = (headers: Record<string, string>) =>
    fetch(`${origin}/api/session/list`, { method: 'POST', headers, body: '{}' })
  // One request has a wrong token, one the right origin but no cookie, one the right cookie but a
  // foreign origin. Redirects aren't followed, so a successful connect would show as its own
  // status, not as that of the next page.
  const refusals = await Promise.all([
    fetch(`${origin}/connect?token=guess`, { redirect: 'manual' }),
    ask({ origin }),
    ask({ ...client.headers, origin: 'http://elsewhere.test' }),
  ])
  expect(refusals.map(({ status }) => status)).toEqual([401, 401, 401])
  await expect(connectRuntime(new URL(`${origin}/?token=guess`))).rejects.toThrow()
  child.disconnect()
  await once(child, 'exit')
})

test('a session is a real Zstandard file', async (context) => {
  // spawnSync sets error when the program can't be started, so machines without zstd skip the
  // test.
  if (spawnSync('zstd', ['--version']).error) return context.skip()
  const { session, home } = await runtime.open()
  await session.say(`/play text:1x${300 * 1024}`)
  const [file] = spawnSync('find', [home, '-name', 'session.v4.jsonl.zstd'])
    .stdout.toString()
    .split('\n')
  // Past maxBuffer the child is killed and the status isn't 0. 2 ** 24 allows 16 MiB for a text of
  // 307,200 characters, where each middle dot takes two bytes.
  const { stdout, status } = spawnSync('zstd', ['-dc', file!], { maxBuffer: 2 ** 24 })
  expect([status, stdout.length > 300 * 1024]).toEqual([0, true])
})
