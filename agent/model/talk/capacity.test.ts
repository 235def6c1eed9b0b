import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { memoryIn, turnWith } from '../../testing/turnWith'

test('how a model counts is known after a restart, so that nothing is refused for its length', async () => {
  const requests: string[] = []
  onTestFinished(() => void vi.unstubAllGlobals())
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
    requests.push(body)
    const choices = [{ delta: { content: 'Fine' }, finish_reason: 'stop' }]
    const usage = { prompt_tokens: 9000, completion_tokens: 1, total_tokens: 9001 }
    return new Response(`data: ${JSON.stringify({ choices, usage })}\n\n`)
  })
  const folder = mkdtempSync(path.join(tmpdir(), 'counting-'))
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
