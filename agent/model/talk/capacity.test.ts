import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { ModelNotice } from '../../../src/shared/errors/modelTrouble'
import { memoryIn, turnWith } from '../../testing/turnWith'
import type { ModelSettings } from '../settings'

type Body = Record<string, any>

beforeEach(() => () => void vi.unstubAllGlobals())

/** A session with a service that counts a token for every four letters, and refuses what it gives words for. */
async function openSession(
  settings: Partial<ModelSettings>,
  refusalOf: (asked: number, size: number) => string | false = () => false,
) {
  const { createModelAgent } = await import('../..')
  const folder = mkdtempSync(path.join(tmpdir(), 'capacity-'))
  const requests: Body[] = []
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
    const request = JSON.parse(body)
    requests.push(request)
    const size = Math.floor(body.length / 4)
    const message = refusalOf(request.max_tokens, size)
    if (message) return new Response(JSON.stringify({ error: { message } }), { status: 400 })
    const choices = [{ delta: { content: 'Fine' }, finish_reason: 'stop' }]
    const usage = { prompt_tokens: size, completion_tokens: 1, total_tokens: size + 1 }
    return new Response(`data: ${JSON.stringify({ choices, usage })}\n\n`)
  })
  return async (text: string) => {
    requests.length = 0
    const notices: ModelNotice[] = []
    const tell = (notice: ModelNotice) => void notices.push(notice)
    const prompt = [{ type: 'text', text }]
    const turn = turnWith(folder, { prompt, tools: [], memory: memoryIn(folder), tell })
    const agent = createModelAgent({
      url: `http://${path.basename(folder)}.test`,
      key: '',
      model: 'm',
      maxTokens: 16_384,
      ...settings,
    })
    await agent.run(turn)
    return {
      notices,
      asked: requests.map((request) => request.max_tokens as number),
      heard: requests.map(({ messages }) => JSON.stringify(messages).length),
    }
  }
}

test('how a model counts is known after a restart, so that nothing is refused for its length', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'counting-'))
  const requests: string[] = []
  onTestFinished(() => void vi.unstubAllGlobals())
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
    requests.push(body)
    const choices = [{ delta: { content: 'Fine' }, finish_reason: 'stop' }]
    const usage = { prompt_tokens: 9000, completion_tokens: 1, total_tokens: 9001 }
    return new Response(`data: ${JSON.stringify({ choices, usage })}\n\n`)
  })
  for (const text of ['long '.repeat(3000), 'short']) {
    vi.resetModules()
    const { createModelAgent } = await import('../..')
    const settings = { url: 'http://a.test', key: '', model: 'm', contextWindow: 10_000 }
    const prompt = [{ type: 'text', text }]
    const turn = turnWith(folder, { prompt, tools: [], memory: memoryIn(folder) })
    await createModelAgent(settings).run(turn)
  }
  expect(requests.at(-1)!.length).toBeLessThan(requests[0]!.length)
})

test.each([
  [
    'names it',
    'max_tokens is too large: 16384. This model supports at most 5000 completion tokens',
    [16_384, 5000],
  ],
  ['names a code alone', 'max_tokens参数非法 (1210)', [16_384, 8192, 4096]],
  [
    'speaks of the window too',
    '`max_tokens` must be less than or equal to `5000`, which is less than the `context_window`',
    [16_384, 5000],
  ],
])(
  'a shorter answer is asked for where the service %s, and nothing is cut',
  async (_how, words, asked) => {
    const say = await openSession({}, (wanted) => wanted > 5000 && words)
    const first = await say('text '.repeat(10_000))
    expect(first.asked).toEqual(asked)
    expect(new Set(first.heard).size).toBe(1)
    expect((await say('And?')).asked).toEqual(asked.slice(-1))
  },
)

test('what the credit pays for is asked for this once, and the user knows', async () => {
  const say = await openSession(
    {},
    (wanted) => wanted > 1291 && 'You requested up to 16384 tokens, but can only afford 1291',
  )
  for (const _turn of [1, 2])
    expect(await say('Hi')).toMatchObject({ asked: [16_384, 1291], notices: ['answer_short'] })
})

test('a conversation goes on that is more than a minute allows, where that counts no answer', async () => {
  const say = await openSession(
    {},
    (_asked, size) =>
      size > 30_000 &&
      `Request too large for m on tokens per minute (TPM): Limit 30000, Requested ${size}`,
  )
  await say('text '.repeat(20_000))
  await say('text '.repeat(5000))
  const { heard } = await say('text '.repeat(30_000))
  expect(heard.at(-1)).toBeGreaterThan(80_000)
})

test('nothing is cut where only the answer that is asked for is more than a minute allows', async () => {
  const say = await openSession({ maxTokens: 100_000 }, (asked, size) => {
    const counted = Math.max(asked, size)
    const words = 'Request too large for m on tokens per minute (TPM)'
    return counted > 30_000 && `${words}: Limit 30000, Requested ${counted}`
  })
  const { heard, notices } = await say('text '.repeat(10_000))
  expect(new Set(heard).size).toBe(1)
  expect(notices).toEqual([])
})

const WINDOW = 32_768

test.each([
  [
    'both lengths',
    (asked: number, size: number) =>
      `This model's maximum context length is ${WINDOW} tokens. However, you requested ${asked + size} tokens (${size} in the messages, ${asked} in the completion).`,
    2,
  ],
  ['no number', () => 'Please reduce the length of the messages or completion.', 2],
])(
  'a long prompt is read whole where it fits, though the service names %s',
  async (_what, words, tries) => {
    const say = await openSession({}, (asked, size) => asked + size > WINDOW && words(asked, size))
    const { heard, notices } = await say('text '.repeat(17_000))
    expect(heard).toHaveLength(tries)
    expect(heard.at(-1)).toBe(heard[0])
    expect(notices).toEqual([])
  },
)

test.each([
  ['its limit', (size: number) => `prompt is too long: ${size} tokens > ${WINDOW} maximum`],
  ['no number', () => 'Prompt exceeds max length'],
])(
  'only a prompt that is too long by itself is cut, where the service names %s',
  async (_what, words) => {
    const say = await openSession({}, (_asked, size) => size > WINDOW && words(size))
    const { heard, notices } = await say(`First ${'text '.repeat(40_000)} last`)
    expect(notices).toEqual(['prompt_cut'])
    expect(heard.at(-1)).toBeGreaterThan(WINDOW * 2)
    // The next model reads all of it.
    expect((await say('And?')).notices).toEqual([])
  },
)
