/*
 * Runs the model agent against a stubbed fetch and checks what becomes of pictures in its answer.
 * Each case turns text into streamed deltas, then compares the message chunks that the turn
 * emitted with the files left in a fresh folder. Photographs must end up as files with a link
 * after the text; drawings, code and mere beginnings must come through unchanged, however the text
 * is cut.
 */
import { mkdtempSync, readdirSync, readFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { createModelAgent } from '../../..'
import type { AgentUpdate } from '../../..'
import { turnWith } from '../../../testing/turnWith'

/**
 * About two million letters in base64, twice the length at which an answer is stopped as endless,
 * so the test also fails if a picture is counted as text.
 */
const PICTURE = Buffer.concat([Buffer.from('\x89PNG', 'latin1'), Buffer.alloc(1_500_000, 7)])
const SMALL = 'data:image/png;base64,iVBORw0KGgo='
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

/**
 * The class [^] matches line breaks too, which a dot would drop from the pieces.
 */
const inPieces = (text: string, length: number) =>
  text.match(new RegExp(`[^]{1,${length}}`, 'g'))!.map((content) => ({ content }))

// The second case cuts the address after its first 19 letters, in the middle of the word base64,
// so the opening has to be held back letter by letter until it is complete.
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
  // Both spaces around the picture remain, and the link comes at the very end, not where the
  // picture stood.
  expect(text).toMatch(/^Look! {2}Nice\n\n!\[\]\(\/workspace\/picture-\w+\.png\)$/)
  expect(files.map((file) => file.equals(PICTURE))).toEqual([true])
})

// The repeated beginnings come to 999,998 letters, just under the limit of 1,000,000.
test.each([
  ['a beginning', 'Write ![name](data.png) or ![name](data:image/png, not [![a](b)](c)!'],
  ['a megabyte of beginnings', '!['.repeat(499_999)],
  ['a drawing', 'So: ![a dot](data:image/svg+xml;base64,PHN2Zy8+) Nice'],
  ['code', `1. Write:\n   \`\`\`md\n   \`![a](${SMALL})\n   \`\`\`\n2. or \`![a](${SMALL})\``],
])('%s is no photograph, and stays as it is written', async (_what, written) => {
  // Once as a whole and once in up to 1000 pieces, which for the short texts means single letters.
  for (const count of [1, Math.min(written.length, 1000)]) {
    const pieces = inPieces(written, Math.ceil(written.length / count))
    expect(await answer(...pieces)).toEqual({ text: written, files: [] })
  }
})

// The lone backtick inside the fence must not open a quote that outlasts it. Both pictures have
// the same bytes, hence one file.
test('code before a photograph has ended', async () => {
  const written = `\`\`\`\n\`a\n\`\`\`\nLike \`a\`: ![a](${SMALL})![b](${SMALL})`
  const { text, files } = await answer(...inPieces(written, 7))
  expect(text).toMatch(/Like `a`: \n\n!\[\]\(\/workspace\/picture-\w+\.png\)/)
  expect(files).toHaveLength(1)
})
