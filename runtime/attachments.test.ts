/*
 * Sends pictures and files to a real runtime process and checks what reaches the agent and what
 * can be read back. A file goes up over HTTP first and is then named by its receipt, while a
 * picture travels inside the message as base64. The tests share one built runtime, and each opens
 * its own session in it.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import type { UploadResult } from '../src/shared/localRuntime'
import { buildRuntime } from './testing/runtimeChild'

const runtime = await buildRuntime()
/**
 * In latin1 each character is one byte, so \x89 stays a single byte and the picture can be
 * compared as text after it is read back.
 */
const PNG = Buffer.from('\x89PNG 1234', 'latin1')
const picture = (mediaType: string) =>
  ({ type: 'image', mediaType, name: 'cat.png', data: PNG.toString('base64') }) as const

/**
 * Binds the upload and the reading back to the new session, since both need its id.
 */
async function open() {
  const { client, session, address } = await runtime.open()
  const { sessionId } = session
  return {
    client,
    session,
    async upload(name: string, bytes: string) {
      const query = new URLSearchParams({ sessionId, name })
      const url = `${address.origin}/api/session/uploadFileBinary?${query}`
      const response = await fetch(url, { method: 'POST', headers: client.headers, body: bytes })
      const result = (await response.json()) as UploadResult
      // A refusal arrives as a result with ok false, so it is thrown here to fail the test with
      // its own message.
      if (!result.ok) throw new Error(result.error.message)
      return { type: 'file', receiptId: result.value.receiptId } as const
    },
    /** What the page reads back for a history. */
    async readBack(attachmentId: string) {
      const request = { sessionId, attachmentId }
      const { attachment, data } = await client.call('session/attachment', { request })
      return { ...attachment, text: Buffer.from(data, 'base64').toString('latin1') }
    },
  }
}

test('the agent gets pictures to look at and files to read, and both can be read back', async () => {
  const { session, upload, readBack } = await open()
  // The name tries to climb out of its folder; the file must still be found under a path that ends
  // in brief.md.
  await session.say('Look', picture('image/png'), await upload('../brief.md', 'a poster'))
  const [, path] = /into (.*brief\.md)/.exec(session.streamed())!
  expect(readFileSync(path!, 'utf8')).toBe('a poster')
  const { content } = session.events('user/message')[0]!.data
  // Text blocks fall away and the ids keep the order of the message, picture first, which the list
  // below relies on.
  const ids = content.flatMap((one) => (one.type === 'text' ? [] : one.attachment.attachmentId))
  expect(await Promise.all(ids.map(readBack))).toEqual([
    { mediaType: 'image/png', name: 'cat.png', text: PNG.toString('latin1') },
    { mediaType: 'application/octet-stream', name: expect.any(String), text: 'a poster' },
  ])
  await session.say(`Read ${path}`)
  // The content stands directly before the closing fence, so the answer ends with the whole file.
  expect(session.streamed()).toMatch(/a poster\n```$/)
})

// The first row fails because PNG bytes are called JPEG, the second because the chosen model takes
// no pictures.
test.each([
  ['image/jpeg', 'practice', 'does not match its bytes'],
  ['image/png', 'practice-long', 'image prompts were not advertised'],
])('a picture sent as %s to "%s" is refused', async (mediaType, model, reason) => {
  const { client, session } = await open()
  const { sessionId } = session
  await client.call('session/selectModel', { request: { sessionId, provider: 'practice', model } })
  await expect(session.say('Look', picture(mediaType))).rejects.toThrow(reason)
  // A refused message must leave the session usable for the next one.
  expect(await session.say('/play text:1')).toEqual({ kind: 'end_turn' })
})
