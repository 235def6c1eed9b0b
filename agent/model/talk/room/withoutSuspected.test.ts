import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { createModelAgent } from '../../..'
import type { ChatMessage, PromptBlock } from '../../..'
import { memoryIn, turnWith } from '../../../testing/turnWith'

/** A service whose filter refuses a word, wherever it stands, and whose model reads a file first. */
beforeEach(() => {
  vi.stubGlobal('fetch', async (_address: string, { body }: { body: string }) => {
    if (body.includes('forbidden')) return new Response('Inappropriate content', { status: 400 })
    const read = { name: 'read', arguments: '{"file_path":"a.md"}' }
    const delta = body.includes('"tool"')
      ? { content: 'Done' }
      : { tool_calls: [{ index: 0, id: 'c1', function: read }] }
    return new Response(`data: ${JSON.stringify({ choices: [{ delta, finish_reason: 'stop' }] })}`)
  })
  return () => void vi.unstubAllGlobals()
})

test.each([
  ['an earlier message', 'fine', [{ role: 'user', content: 'forbidden', attachments: [] }]],
  ['a file', 'forbidden', []],
] as Array<[string, string, ChatMessage[]]>)(
  'a conversation goes on without %s that a filter refuses',
  async (_what, content, history) => {
    const folder = mkdtempSync(path.join(tmpdir(), 'refused-'))
    writeFileSync(path.join(folder, 'a.md'), content)
    const run = (text: string, past: ChatMessage[] = []) => {
      const prompt: PromptBlock[] = [{ type: 'text', text }]
      const turn = turnWith(folder, { prompt, history: past, memory: memoryIn(folder) })
      return createModelAgent({ url: 'http://a.test', key: '', model: 'm' }).run(turn)
    }
    expect(await run('Read a.md', history)).toBe('end_turn')
    expect(await run('Thanks')).toBe('end_turn')
    await expect(run('Something forbidden')).rejects.toThrow('400 Inappropriate content')
  },
)
