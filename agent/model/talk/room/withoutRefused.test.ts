import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { createModelAgent } from '../../..'
import type { ChatMessage, PromptBlock } from '../../..'
import { memoryIn, turnWith } from '../../../testing/turnWith'

/** Nobody waits for real. */
vi.mock('node:timers/promises', () => ({ setTimeout: async () => {} }))

let words = ''
let asked: string[] = []

/** The filter of one service refuses a word, wherever it stands; its model reads a file first. */
beforeEach(() => {
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    asked.push(body)
    if (address.includes('strict') && body.includes('forbidden'))
      return new Response(words, { status: 400 })
    const read = { name: 'read', arguments: '{"file_path":"a.md"}' }
    const delta = body.includes('"tool"')
      ? { content: 'Done' }
      : { tool_calls: [{ index: 0, id: 'c1', function: read }] }
    return new Response(`data: ${JSON.stringify({ choices: [{ delta, finish_reason: 'stop' }] })}`)
  })
  return () => void vi.unstubAllGlobals()
})

async function run(
  folder: string,
  text: string,
  { history = [] as ChatMessage[], service = 'strict' } = {},
) {
  asked = []
  const prompt: PromptBlock[] = [{ type: 'text', text }]
  const turn = turnWith(folder, { prompt, history, memory: memoryIn(folder) })
  const agent = createModelAgent({ url: `http://${service}.test`, key: '', model: 'm' })
  const end = await agent.run(turn)
  return [end, asked.filter((body) => body.includes('forbidden')).length]
}

function folderWith(content: string): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'refused-'))
  writeFileSync(path.join(folder, 'a.md'), content)
  return folder
}

test.each([
  ['an earlier message', 'fine', [{ role: 'user', content: 'forbidden', attachments: [] }]],
  ['a file', 'forbidden', []],
] as Array<[string, string, ChatMessage[]]>)(
  'a conversation goes on without %s that a filter refuses, and only this service is not sent it again',
  async (_what, content, history) => {
    const folder = folderWith(content)
    words = 'Inappropriate content'
    expect(await run(folder, 'Read a.md', { history })).toEqual(['end_turn', 1])
    expect(await run(folder, 'Thanks')).toEqual(['end_turn', 0])
    expect(await run(folder, 'And you?', { service: 'other' })).toEqual(['end_turn', 1])
    expect(await run(folder, 'Thanks again')).toEqual(['end_turn', 0])
    await expect(run(folder, 'Something forbidden')).rejects.toThrow('400 Inappropriate content')
  },
)

test('what was refused without a reason is sent once more: it may have been chance', async () => {
  const folder = folderWith('forbidden')
  words = 'No'
  const sent: unknown[] = []
  for (const text of ['Read a.md', 'Thanks', 'Bye']) sent.push((await run(folder, text))[1])
  expect(sent).toEqual([2, 2, 0])
})
