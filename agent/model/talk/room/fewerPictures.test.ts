import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { createModelAgent } from '../../..'
import { memoryIn, turnWith } from '../../../testing/turnWith'

/** Nobody waits for real. */
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))
beforeEach(() => () => void vi.unstubAllGlobals())

/** A session in which each turn shows pictures of so many letters to a service that takes only so many. */
function openSession(accepts: (pictures: string[]) => boolean, status = 413) {
  const requests: string[][] = []
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
    const pictures = [...body.matchAll(/base64,(\w+)/g)].map(([, picture]) => picture!)
    requests.push(pictures)
    if (!accepts(pictures)) return new Response('Not like this', { status })
    const choices = [{ delta: { content: 'Nice' }, finish_reason: 'stop' }]
    return new Response(`data: ${JSON.stringify({ choices })}\n\n`)
  })
  const folder = mkdtempSync(path.join(tmpdir(), 'pictures-'))
  let shown = 1000
  return {
    requests,
    async show(count: number, length = 4): Promise<void> {
      const attachments = Array.from({ length: count }, () => {
        const data = String(++shown).padEnd(length, 'A')
        return { name: 'a.png', picture: { mimeType: 'image/png', data } }
      })
      const agent = createModelAgent({ url: 'http://pictures.test', key: '', model: 'm' })
      await agent.run(turnWith(folder, { attachments, memory: memoryIn(folder) }))
    },
  }
}

test.each([
  ['many', 4, 4, [4, 8, 12, 16, 20, 10, 14]],
  ['large', 1, 8_000_000, [1, 2, 1, 2]],
])('a request never holds too %s pictures', async (_name, count, length, expected) => {
  const session = openSession(() => true)
  for (const _turn of expected) await session.show(count, length)
  expect(session.requests.map((pictures) => pictures.length)).toEqual(expected)
  expect(session.requests.at(-1)!.at(-1)).toMatch(String(1000 + expected.length * count))
})

test('a service that takes fewer pictures answers all the same, and is not asked in vain again', async () => {
  const session = openSession((pictures) => pictures.length <= 3)
  for (const count of [8, 1, 0]) await session.show(count)
  expect(session.requests.map((pictures) => pictures.length)).toEqual([8, 4, 2, 3, 3])
})

test.each([
  ['a photo is too large', [4, 200, 0, 4], [1, 2, 1, 1, 2]],
  ['the text was once', [0, 4, 4], [0, 0, 1, 2]],
])('all other pictures are seen although %s', async (_why, lengths, expected) => {
  let count = 0
  const session = openSession((pictures) =>
    pictures.length > 0 ? pictures.every(({ length }) => length < 100) : ++count > 1,
  )
  for (const length of lengths) await session.show(length ? 1 : 0, length)
  expect(session.requests.map((pictures) => pictures.length)).toEqual(expected)
})

test('the conversation goes on where a service refuses every picture, in whichever words', async () => {
  const session = openSession((pictures) => pictures.length === 0, 400)
  for (const count of [1, 0]) await session.show(count)
  expect(session.requests.map((pictures) => pictures.length)).toEqual([1, 1, 0, 1, 1, 0])
})
