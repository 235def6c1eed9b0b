import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { createModelAgent } from '../../..'
import type { AgentUpdate } from '../../..'
import { turnWith } from '../../../testing/turnWith'

const PICTURE = Buffer.concat([Buffer.from('\x89PNG', 'latin1'), Buffer.alloc(1_500_000, 7)])
const ADDRESS = `data:image/png;base64,${PICTURE.toString('base64')}`

/** What the user reads, and the files that come of it. */
async function answer(...deltas: object[]) {
  const records = [
    ...deltas.map((delta) => ({ choices: [{ delta }] })),
    { choices: [{ finish_reason: 'stop' }] },
  ]
  const body = records.map((record) => `data: ${JSON.stringify(record)}\n\n`).join('')
  vi.stubGlobal('fetch', async () => new Response(body))
  const folder = mkdtempSync(path.join(os.tmpdir(), 'pictures-'))
  const updates: AgentUpdate[] = []
  const turn = turnWith(folder, { emit: (update) => void updates.push(update) })
  await createModelAgent({ url: 'http://a.test', key: '', model: 'm' }).run(turn)
  vi.unstubAllGlobals()
  const said = updates.filter(({ sessionUpdate }) => sessionUpdate === 'agent_message_chunk')
  const text = said.map(({ content }) => (content as { text: string }).text).join('')
  return { text, files: readdirSync(folder).map((name) => readFileSync(path.join(folder, name))) }
}

const inPieces = (text: string, length: number) =>
  text.match(new RegExp(`[^]{1,${length}}`, 'g'))!.map((content) => ({ content }))

test.each([
  ['in its text', inPieces(`Look! ![a cat](${ADDRESS}) Nice`, 100_001)],
  [
    'in its text, letter by letter at first',
    [
      ...inPieces('Look! ![a cat](data:image/png;base', 1),
      ...inPieces(`${ADDRESS.slice(19)}) Nice`, 1e6),
    ],
  ],
  ['beside its text', [{ content: 'Look!  Nice', images: [{ image_url: { url: ADDRESS } }] }]],
])('a picture that a model draws %s becomes a file, and is shown', async (_place, deltas) => {
  const { text, files } = await answer(...deltas)
  expect(text).toMatch(/^Look! {2}Nice\n\n!\[\]\(\/workspace\/picture-\w+\.png\)$/)
  expect(files.map((file) => file.equals(PICTURE))).toEqual([true])
})

test('what only begins like a picture is text', async () => {
  const written = 'Write ![name](data.png) or ![name](data:image/png, not [![a](b)](c)!'
  expect(await answer(...inPieces(written, 1))).toEqual({ text: written, files: [] })
})
