/*
 * Feeds one encoded stream to the reader in pieces of several sizes and expects the same two
 * messages each time.
 */
import { expect, test } from 'vitest'
import { readEventStream } from './eventStream'

test('messages come whole and in order, however the stream is cut', async () => {
  // Ids 2 and 3 fail on the missing version and the missing space; id 5 is never read because no
  // newline ends it.
  const text = [
    ': open',
    'data: {"jsonrpc":"2.0","id":1,"method":"你好"}',
    'data: not json',
    'data: {"id":2}',
    'data:{"jsonrpc":"2.0","id":3}',
    'data: {"jsonrpc":"2.0","id":4}\r',
    'data: {"jsonrpc":"2.0","id":5}',
  ].join('\n')
  const bytes = new TextEncoder().encode(text)
  // Pieces of one byte split each Chinese character.
  for (const size of [1, 7, bytes.length]) {
    const heard: unknown[] = []
    const body = new ReadableStream<Uint8Array>({
      start(controller) {
        for (let at = 0; at < bytes.length; at += size)
          controller.enqueue(bytes.slice(at, at + size))
        controller.close()
      },
    })
    await readEventStream(body, ({ id, method }) => void heard.push([id, method]))
    expect(heard).toEqual([
      [1, '你好'],
      [4, undefined],
    ])
  }
})
