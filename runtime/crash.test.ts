/*
 * Kills and blocks real runtime processes to see what a session keeps. The first test ends a
 * process at random moments and compares what a follower had heard with what the next process
 * tells from the same home folder. The others check that two processes don't write one session,
 * and that a turn whose record can't be written ends with an error. Where a process is killed, its
 * exit is awaited before the test goes on.
 */
import { mkdirSync, readdirSync, renameSync, rmdirSync } from 'node:fs'
import path from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { expect, test } from 'vitest'
import type { FollowItem } from '../src/shared/localRuntime'
import { SESSION_FILE } from './storage/sessionFile'
import { buildRuntime } from './testing/runtimeChild'
import { connectRuntime } from './testing/runtimeClient'

const runtime = await buildRuntime()

/**
 * Joins the finished assistant messages and leaves out unfinished attempts, so the comparison
 * covers lasting text alone.
 */
const textIn = (items: FollowItem[]): string =>
  items
    .flatMap((item) => (item.type === 'snapshot' ? item.records : item))
    .flatMap((item) =>
      item.type === 'event' && item.event.type === 'assistant/message'
        ? item.event.data.message!.content
        : [],
    )
    .map(({ text }) => text)
    .join('')

test('whatever was told before a crash is there after it, and the session goes on', async () => {
  const { home, ...first } = await runtime.open()
  const { sessionId } = first.session
  let { child, session } = first
  let told = ''
  // Each round starts a process on the same home, so the session must survive a crash on top of
  // earlier crashes.
  for (let round = 0; round < 5; round++) {
    const before = told
    // The turn dies with its process; the empty catch keeps its rejection from failing the test.
    void session.say('/play text:40x30 tools slow:300 tools text:2000x20').catch(() => {})
    // Up to half a second, so the kill can fall into text, into a tool call or between them.
    await wait(Math.random() * 500)
    child.kill('SIGKILL')
    await new Promise((resolve) => child.on('exit', resolve))
    // Read after the exit, when the follower has heard its last. The text of earlier rounds goes
    // in front, since this follower streamed only its own round.
    told = before + session.streamed()

    const next = await runtime.start(home)
    child = next.child
    const client = await connectRuntime(next.address)
    session = { sessionId, ...client.follow(sessionId) }
    await client.until(() => session.items[0])
    // The record may hold more than the follower heard before the kill, but it must not miss or
    // change any of it.
    expect(textIn(session.items).startsWith(told)).toBe(true)
    told = textIn(session.items)
    const turns = session.events('user/message').length
    // A turn that was cut off must have its end too, so there are as many ends as user messages.
    expect(session.events('turn/end')).toHaveLength(turns)
    const callsOf = (type: 'tool/call' | 'tool/result') =>
      session.events(type).map(({ data }) => data.callId)
    // A call that was running at the crash must have a result as well; sorting makes the order of
    // the results irrelevant.
    expect(callsOf('tool/result').toSorted()).toEqual(callsOf('tool/call').toSorted())
  }
  expect(await session.say('/play text:1x1')).toEqual({ kind: 'end_turn' })
})

test('a second runtime leaves a session alone that the first one has open', async () => {
  const { home, child, session } = await runtime.open()
  await session.say('/play text:1')
  const second = await connectRuntime((await runtime.start(home)).address)
  const same = second.follow(session.sessionId)
  // Following from the second process works, but writing is refused while the first one holds the
  // session.
  await expect(same.say('/play text:1')).rejects.toThrow('already owned by an active write handle')
  child.kill('SIGKILL')
  await new Promise((resolve) => child.on('exit', resolve))
  const again = second.follow(session.sessionId)
  expect(await again.say('/play text:1')).toEqual({ kind: 'end_turn' })
})

test('a turn that can not be written down ends, and the next one is kept again', async () => {
  const { home, session } = await runtime.open()
  await session.say('/play text:1')
  const folder = path.join(home, 'sessions')
  const place = path.join(folder, readdirSync(folder)[0]!, session.sessionId, SESSION_FILE)
  renameSync(place, `${place}.away`)
  // A folder in the place of the session's file makes writing to it fail with EISDIR.
  mkdirSync(place)
  expect(await session.say('/play text:1')).toMatchObject({
    kind: 'error',
    failure: { message: expect.stringContaining('EISDIR') },
  })
  rmdirSync(place)
  renameSync(`${place}.away`, place)
  // With the file back in place the same process must go on without a restart.
  expect(await session.say('/play text:1')).toEqual({ kind: 'end_turn' })
})
