/*
 * Tries the bridge against an event emitter that stands in for the child process. The tests play
 * the plug-in's part by emitting its ready and request messages, while the fake send answers with
 * an ack or stays silent.
 */
import type { ChildProcess } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { expect, test, vi } from 'vitest'
import { createZuvSearchBridge } from './bridges'
import { createChildBridge } from './childBridge'

const failures = {
  exited: 'gone',
  notReady: 'not ready',
  notConnected: 'apart',
  refused: 'refused',
}

/** A child whose plug-in answers with `ok`, or not at all. */
function startChild(ok?: boolean) {
  // The flag stays true throughout, even after an exit, so no test here meets the "apart" failure.
  const child = Object.assign(new EventEmitter(), {
    connected: true,
    send: vi.fn(({ type, id }: { type: string; id: string }) => {
      // Answers while send is still running, which works because the bridge notes the pending id
      // before it sends.
      if (ok !== undefined) child.emit('message', { type: `${type}:ack`, id, ok })
    }),
  })
  return { child: child as unknown as ChildProcess, emit: child.emit.bind(child), send: child.send }
}

const content = async () => ({ values: {} })

test('what is sent before the plug-in is ready reaches it once', async () => {
  const { child, emit, send } = startChild(true)
  const { sync } = createChildBridge(child, { type: 't', content, failures })
  const first = sync()
  emit('message', { type: 't:ready' })
  expect(await first).toBe(true)
  // The ready message starts no second sync, since the first is still open.
  expect(send).toHaveBeenCalledOnce()
  emit('message', { type: 't:request' })
  // Nobody holds the promise of a sync that the plug-in asked for, so the test has to watch the
  // calls.
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2))
})

test.each([
  ['says nothing', undefined, () => {}, 'refused'],
  ['refuses', false, () => {}, 'refused'],
  ['ends', undefined, (emit: EventEmitter['emit']) => emit('exit'), 'refused'],
])('a plug-in that %s fails the sync', async (_, ok, then, message) => {
  const { child, emit } = startChild(ok)
  const options = { type: 't', content, failures, ackTimeoutMs: 20 }
  const { sync } = createChildBridge(child, options)
  // With no sync open, this starts one by itself, and the one below waits its turn behind it.
  emit('message', { type: 't:ready' })
  const synced = sync()
  setImmediate(() => then(emit))
  await expect(synced).rejects.toThrow(message)
})

test('a plug-in that never gets ready fails every sync, and so does a dead one', async () => {
  const { child, emit } = startChild()
  // The 5 ms run out without settling readiness itself, so the later exit can still reject it and
  // the second sync fails with "gone".
  const { sync } = createChildBridge(child, { type: 't', content, failures, readyTimeoutMs: 5 })
  await expect(sync()).rejects.toThrow('not ready')
  emit('exit')
  await expect(sync()).rejects.toThrow('gone')
})

test('without an address there is nothing to search with', async () => {
  const { child, emit, send } = startChild(true)
  const { sync } = createZuvSearchBridge(child, async () => ({ apiUrl: 'ftp://x', token: 't' }))
  emit('message', { type: 'corvale:search-config:ready' })
  expect(await sync()).toBe(false)
  expect(send).not.toHaveBeenCalled()
})
