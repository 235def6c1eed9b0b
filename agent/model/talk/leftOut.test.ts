import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createModelAgent } from '../..'
import type { ModelNotice } from '../../../src/shared/errors/modelTrouble'
import { memoryIn, turnWith } from '../../testing/turnWith'
import type { ModelSettings } from '../settings'

const PHOTO = { name: 'a.png', picture: { mimeType: 'image/png', data: 'AAAA' } }

/** Nobody waits for real. */
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))

/** A session with a service that says so when it refuses a request. */
function openSession(refusalOf: (body: string, count: number) => string | undefined) {
  const requests: string[] = []
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
    requests.push(body)
    const refusal = refusalOf(body, requests.length)
    if (refusal) return new Response(refusal, { status: 400 })
    const choices = [{ delta: { content: 'Nice' }, finish_reason: 'stop' }]
    return new Response(`data: ${JSON.stringify({ choices })}\n\n`)
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  const folder = mkdtempSync(path.join(tmpdir(), 'left-out-'))
  return async (
    model: Partial<ModelSettings>,
    text: string,
    attachments = [] as (typeof PHOTO)[],
  ) => {
    const notices: ModelNotice[] = []
    requests.length = 0
    const tell = (notice: ModelNotice) => void notices.push(notice)
    const prompt = [{ type: 'text', text }]
    const turn = turnWith(folder, { prompt, attachments, memory: memoryIn(folder), tell })
    await createModelAgent({ url: 'http://a.test', key: '', model: 'm', ...model }).run(turn)
    return { notices, seen: requests.map((body) => body.split('base64,AAAA').length - 1) }
  }
}

test.each([
  [
    'says that it sees none',
    {},
    'No endpoints found that support image input',
    [1, 0],
    'pictures_unseen',
  ],
  ['is known to see none', { seesPictures: false }, '', [0], 'pictures_unseen'],
  ['refuses them without a reason', {}, 'Not like this', [1, 1, 0], 'pictures_left_out'],
] as const)(
  'a photo that one model %s is there for the next',
  async (_how, model, refusal, seen, notice) => {
    const say = openSession((body) =>
      body.includes('"blind"') && body.includes('base64') ? refusal : undefined,
    )
    const blind = { ...model, model: 'blind', url: `http://${refusal.length}.test` }
    expect(await say(blind, 'What is it?', [PHOTO])).toEqual({ seen, notices: [notice] })
    // What was refused without a reason may have been so by chance.
    const later = refusal === 'Not like this' ? seen : [0]
    expect(await say(blind, 'And now?')).toEqual({ seen: later, notices: [] })
    expect(await say(blind, 'Still not?')).toEqual({ seen: [0], notices: [] })
    expect(await say({}, 'And you?')).toEqual({ seen: [1], notices: [] })
  },
)

test.each([
  '404 page not found',
  'Unable to process input image. Please retry',
  '图片处理失败，请重试',
])('a failure that passes takes no picture away: %s', async (refusal) => {
  const say = openSession((_body, count) => (count === 1 ? refusal : undefined))
  expect(await say({}, 'What is it?', [PHOTO])).toEqual({ seen: [1, 1], notices: [] })
})
