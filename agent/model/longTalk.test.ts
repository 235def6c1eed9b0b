/*
 * Plays one conversation of seven prompts for each entry of a table of services that refuse
 * requests in their own ways. A stubbed fetch stands in for the network: it measures the request,
 * lets the table decide on a refusal for the host "first", and otherwise streams either a call to
 * read the next file or "Done". The host "second" gets no refusals, so the messages that reach it
 * show what has been kept of the talk. Both hosts work on one folder, and the stub and the prompts
 * share the variables at the top of the test.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { createModelAgent } from '..'
import type { PromptBlock } from '..'
import { sessionIn } from '../testing/sessionIn'

interface Asked {
  /** Tokens of the prompt, and of the longest answer. */
  size: number
  /**
   * Read from max_tokens of the request, so it shrinks when the agent asks for a shorter answer.
   */
  answer: number
  /**
   * The messages alone as JSON, so a word is found in it whichever role said it.
   */
  text: string
  /** Of all requests. */
  count: number
}

/**
 * With 16,384 tokens asked for the answer, a service that counts both leaves 16,384 for the
 * prompt.
 */
const WINDOW = 32_768

/** What services refuse, and the words that they have for it. */
const SERVICES: Record<string, (asked: Asked) => [status: number, message: string] | false> = {
  'counts the answer too': ({ size, answer }) =>
    size + answer > WINDOW && [
      400,
      `This model's maximum context length is ${WINDOW} tokens. However, you requested ${size + answer} tokens (${size} in the messages, ${answer} in the completion).`,
    ],
  'names no limit': ({ size }) => size > WINDOW && [400, 'Prompt exceeds max length'],
  'names numbers that are none': ({ size }) =>
    size > WINDOW && [
      400,
      'Total tokens of image and text exceed max message tokens. Request id: 0217411123',
    ],
  'has short answers': ({ answer }) =>
    answer > 8192 && [
      400,
      '`max_tokens` must be less than or equal to `8192`, which is less than the `context_window`',
    ],
  'sees no pictures': ({ text }) =>
    text.includes('image_url') && [400, 'unknown variant `image_url`, expected `text`'],
  'filters a file': ({ text }) =>
    text.includes('forbidden') && [400, 'Input data may contain inappropriate content.'],
  'filters a file in words of its own': ({ text }) => text.includes('forbidden') && [400, 'No'],
  'is a shaky gateway': ({ count }) => count % 4 === 1 && [404, '404 page not found'],
  'has little for a minute': ({ count }) =>
    count % 4 === 1 && [429, 'You exceeded your current quota, please check your plan and billing'],
  'is busy while it sums up': ({ size, text, count }) =>
    text.includes('Sum up this conversation') && count % 3 > 0
      ? [429, 'Too many requests']
      : size > WINDOW && [400, `prompt is too long: ${size} tokens > ${WINDOW} maximum`],
}

/** Nobody waits for real: the clock is put forward. */
vi.mock('node:timers/promises', () => ({
  // Resolves at once, so a wait of 60,000 ms takes no time, yet Date.now() is a minute further on.
  setTimeout: async (ms: number) => void vi.setSystemTime(Date.now() + ms),
}))
beforeEach(() => {
  // Only Date is faked; real timers go on running for whatever needs them.
  vi.useFakeTimers({ toFake: ['Date'] })
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

test.each(Object.entries(SERVICES))(
  'a conversation with files and pictures goes on where the service %s, and the next model knows of it',
  async (_name, refusalOf) => {
    // Its random name also goes into the host names, so nothing remembered by address passes from
    // one service of the table to the next.
    const folder = mkdtempSync(path.join(tmpdir(), 'long-talk-'))
    const files = Array.from({ length: 9 }, (_, index) => `${index}.md`)
    // Each file has 17,500 characters, about 4,375 tokens as the stub counts; all nine come to
    // some 39,000, more than the window.
    for (const file of files) writeFileSync(path.join(folder, file), 'word '.repeat(3500))
    writeFileSync(path.join(folder, 'odd.md'), 'forbidden')
    let toRead: string[] = []
    // Counts requests to "first" over the whole talk: a service with count % 4 === 1 refuses the
    // 1st, 5th and 9th.
    let count = 0
    // Overwritten by each request, also a refused one, so after a prompt it holds the last that
    // was sent.
    let text = ''
    /** Runs in the middle of the next answer. */
    let stop: (() => void) | undefined
    vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
      const { messages, max_tokens: answer } = JSON.parse(body)
      text = JSON.stringify(messages)
      const size = Math.floor(body.length / 4)
      const refusal = address.includes('first') && refusalOf({ size, answer, text, count: ++count })
      // Returns before a file is taken from the list, so the request that follows a refusal still
      // gets that file to read.
      if (refusal)
        return new Response(JSON.stringify({ error: { message: refusal[1] } }), {
          status: refusal[0],
        })
      stop?.()
      // A request to sum up gets plain text and uses up no file.
      const file = text.includes('Sum up this conversation') ? undefined : toRead.shift()
      const args = JSON.stringify({ file_path: file })
      const call = { index: 0, id: `c${count}`, function: { name: 'read', arguments: args } }
      const delta = file ? { tool_calls: [call] } : { content: 'Done' }
      const usage = { prompt_tokens: size, completion_tokens: 1, total_tokens: size + 1 }
      const choices = [{ delta, finish_reason: 'stop' }]
      return new Response(`data: ${JSON.stringify({ choices, usage })}\n\n`)
    })

    const picture = { mimeType: 'image/png', data: 'AAAA' }
    async function say(
      service: string,
      said: string,
      { read = [] as string[], attached = [] as PromptBlock[], stops = false } = {},
    ) {
      // Copied, because the stub shifts names off the list and the same files are read in two
      // prompts.
      toRead = [...read]
      const failures: unknown[] = []
      const agent = createModelAgent({
        url: `http://${service}.${path.basename(folder)}.test`,
        key: '',
        model: 'm',
        maxTokens: 16_384,
      })
      const session = sessionIn(folder, agent, {
        receive: async (prompt) =>
          prompt.flatMap(({ type }) => (type === 'image' ? { name: 'a.png', picture } : [])),
        listener: {
          onFile: () => {},
          onRecord: (record) => {
            if ('update' in record && record.update.status === 'error') failures.push(record.update)
          },
        },
      })
      stop = stops ? session.cancel : undefined
      const end = await session.prompt([{ type: 'text', text: said }, ...attached], 'm')
      // However often the service refused on the way, no error may show in the records.
      expect([end, failures]).toEqual([stops ? 'cancelled' : 'end_turn', []])
    }

    await say('first', 'I like blue', { attached: [{ type: 'image' }] })
    await say('first', 'See the odd one', { read: ['odd.md'] })
    await say('first', 'Never mind', { read: files, stops: true })
    await say('second', 'What do you see?')
    // The picture and the odd file reach the second model even where the first service refused
    // them.
    expect(text).toMatch(/I like blue.*base64,AAAA.*forbidden.*Never mind/)
    await say('first', 'Read all', { read: files })
    await say('first', `Take this ${'text '.repeat(16_000)}`)
    // The newest message must arrive whole: 80,000 characters, about 20,000 tokens, fit the window
    // only if older ones give way and, where it counts, the answer is shortened.
    expect(text).toContain('text '.repeat(16_000))
    await say('second', 'What do I like?')
    // The stub sums up with a mere "Done", so these words can only come from messages that were
    // kept.
    expect(text).toMatch(/I like blue.*Read all/)
  },
)
