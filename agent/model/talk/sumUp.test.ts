import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { createModelAgent } from '../..'
import { memoryIn, turnWith } from '../../testing/turnWith'

/** Nobody waits for real: the clock is put forward. */
vi.mock('node:timers/promises', () => ({
  setTimeout: async (ms: number) => void vi.setSystemTime(Date.now() + ms),
}))

const answer = (content: string) => {
  const choices = [{ delta: { content }, finish_reason: 'stop' }]
  return new Response(`data: ${JSON.stringify({ choices })}\n\n`)
}

test.each([
  ['refuses to', () => new Response('Inappropriate content', { status: 400 })],
  ['says nothing when it is to', () => answer('')],
  ['is always busy when it is to', () => new Response('Busy', { status: 503 })],
  ['wants an hour of rest to', () => new Response('Try again in 60m0s', { status: 429 })],
])(
  'a model that %s sum up is seldom asked to, and what it was not told is there for others',
  async (_how, failed) => {
    vi.useFakeTimers({ toFake: ['Date'] })
    onTestFinished(() => {
      vi.useRealTimers()
      vi.unstubAllGlobals()
    })
    let sums = 0
    let last = ''
    vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
      last = body
      if (!body.includes('Sum up this conversation')) return answer('Fine')
      sums++
      return failed()
    })
    const folder = mkdtempSync(path.join(tmpdir(), 'sum-up-'))
    const say = (text: string, contextWindow: number) =>
      createModelAgent({
        url: 'http://a.test',
        key: '',
        model: `${contextWindow}`,
        contextWindow,
      }).run(
        turnWith(folder, { prompt: [{ type: 'text', text }], tools: [], memory: memoryIn(folder) }),
      )
    const prompts = Array.from({ length: 30 }, (_, index) => `Word ${index} `.repeat(500))
    for (const prompt of prompts) await say(prompt, 10_000)
    expect(sums).toBeLessThan(8)
    await say('What did I say?', 1_000_000)
    for (const prompt of prompts) expect(last).toContain(prompt)
  },
)

test('a conversation with a model that keeps little in mind goes on for ever, and others know all of it', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  let last = ''
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
    if (body.length > 20_000 && body.includes('"small"'))
      return new Response('maximum context length is 8000 tokens', { status: 400 })
    last = body
    return answer('Fine')
  })
  const folder = mkdtempSync(path.join(tmpdir(), 'sum-up-'))
  const prompts = Array.from({ length: 80 }, (_, index) => `${'Word '.repeat(60)} ${index}.`)
  const say = (text: string, model = 'small') =>
    createModelAgent({ url: 'http://a.test', key: '', model }).run(
      turnWith(folder, { prompt: [{ type: 'text', text }], tools: [], memory: memoryIn(folder) }),
    )
  const early = prompts.slice(0, 58)
  for (const prompt of early) await say(prompt)
  for (const prompt of early) expect(last).toContain(prompt)
  for (const prompt of prompts.slice(58)) await say(prompt)
  for (const known of [prompts[0], prompts.at(-2)]) expect(last).toContain(known)
  expect(last).not.toContain(prompts[1])
  await say('What did I say?', 'large')
  for (const prompt of prompts) expect(last).toContain(prompt)
})

test('a model that talks until it has no more room is given up in the end', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  let requests = 0
  vi.stubGlobal('fetch', async () => {
    if (++requests > 30) return answer('Fine')
    const choices = [
      { delta: { content: 'again ' }, finish_reason: 'model_context_window_exceeded' },
    ]
    return new Response(`data: ${JSON.stringify({ choices })}\n\n`)
  })
  const folder = mkdtempSync(path.join(tmpdir(), 'sum-up-'))
  const agent = createModelAgent({ url: 'http://a.test', key: '', model: 'endless' })
  await expect(agent.run(turnWith(folder, { tools: [] }))).rejects.toThrow('context_window')
})
