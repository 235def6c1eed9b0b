/*
 * Runs whole conversations through the agent against services that check the messages they get,
 * and looks at what the last request still tells. A replaced fetch takes the service from the host
 * name, refuses what STRICT_SERVICES objects to, and otherwise streams the next prepared reply
 * with a thought of its own. The session really runs the tools in a temporary folder, so calls,
 * results and pictures pile up from turn to turn. The last test skips the session and calls
 * streamAnswer directly.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { createModelAgent } from '../../..'
import { sessionIn } from '../../../testing/sessionIn'
import { STRICT_SERVICES } from '../../../testing/strictServices'
import type { StrictService } from '../../../testing/strictServices'
import { callIdFrom } from '../../talk/callIdFrom'
import { assistantMessage } from '../../talk/messages'
import { streamAnswer } from '../streamAnswer'

// Each test replaces the global fetch, which would otherwise leak into the next one.
afterEach(() => void vi.unstubAllGlobals())

type Body = Record<string, any>
type Delta = Record<string, any>

/**
 * As latin1 the first sign is one byte; as UTF-8 it would become two.
 */
const PNG = Buffer.from('\x89PNG 1234', 'latin1')

const use = (name: string, args: object) => ({ name, arguments: JSON.stringify(args) })
const LOOK = use('read', { file_path: 'cat.png' })
const LIST = use('glob', { pattern: '*' })

/**
 * One reply of the model. With calls the agent runs the tools and asks again, so such a turn needs
 * a further reply.
 */
interface Said {
  text?: string
  calls?: object[]
  /** The user stops the answer. */
  isStop?: boolean
}

/** Also those of answers without a call. */
const WANTS_ALL_THOUGHTS = ['deepseek', 'kimi', 'openrouter']

/** A piece of an answer as each service tells it. */
function deltaOf(service: string, said: Said, thought: string): Delta {
  // Except for mistral the ids start over in each answer: the first call is functions.x:0 every
  // time, so one conversation holds the same id more than once.
  const calls = said.calls?.map((called, index) => ({
    index,
    id: service === 'mistral' ? callIdFrom(thought + index) : `functions.x:${index}`,
    function: called,
    ...(service === 'gemini' &&
      index === 0 && { extra_content: { google: { thought_signature: `Signed: ${thought}` } } }),
  }))
  // Thoughts travel under different names: openrouter adds details that it wants back, mistral
  // tells none, and the others use reasoning_content.
  return {
    content: said.text,
    tool_calls: calls,
    ...(service === 'openrouter'
      ? { reasoning: thought, reasoning_details: [{ type: 'reasoning.encrypted', data: thought }] }
      : service !== 'mistral' && { reasoning_content: thought }),
  }
}

function open() {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'strict-'))
  writeFileSync(path.join(folder, 'cat.png'), PNG)
  const asked: Array<{ service: string; messages: Body[]; refusal?: object }> = []
  const thoughts: Record<string, string[]> = {}
  let replies: Said[] = []
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    const service = new URL(address).hostname.replace('.test', '') as StrictService
    const { messages } = JSON.parse(String(options.body)) as Body
    const refused = STRICT_SERVICES[service]?.(messages)
    // Refused requests are recorded too, but return before a reply is taken, so the next try still
    // gets the reply meant for it.
    asked.push({ service, messages, refusal: refused?.body })
    if (refused) return new Response(JSON.stringify(refused.body), { status: refused.status })
    // Once the prepared replies are used up, a plain answer ends the turn.
    const said = replies.shift() ?? { text: 'Fine' }
    // The user stops while the request is under way: cancelling aborts its signal, and fetch then
    // fails as a real one would. No thought is noted for it.
    if (said.isStop) {
      session.cancel()
      options.signal!.throwIfAborted()
    }
    // The number makes each thought unique, and the full stop keeps "Thought 1." from being found
    // in "Thought 12."
    const thought = `Thought ${asked.length}.`
    ;(thoughts[service] ??= []).push(thought)
    const finish_reason = said.calls ? 'tool_calls' : 'stop'
    const choices = [{ delta: deltaOf(service, said, thought), finish_reason }]
    return new Response(`data: ${JSON.stringify({ choices })}\n\n`)
  })
  // The name given as the turn's model becomes the host, from which the replaced fetch reads the
  // service back.
  const session = sessionIn(folder, {
    models: [],
    run: (turn) =>
      createModelAgent({ url: `http://${turn.model}.test`, key: '', model: 'm' }).run(turn),
  })
  return {
    asked,
    thoughts,
    say(service: string, text: string, ...given: Said[]) {
      // Replies left over from an earlier turn are dropped here.
      replies = given
      return session.prompt([{ type: 'text', text }], service)
    },
  }
}

test.each(Object.keys(STRICT_SERVICES) as StrictService[])(
  'a long conversation goes on with %s',
  async (strict) => {
    const { say, asked, thoughts } = open()
    // The turns run one after the other and mix both services, two calls at once, a picture, and
    // turns stopped after a tool has run, so the strict service also gets history that it didn't
    // make.
    const ends = [
      await say('lenient', 'First', { calls: [LIST, LIST] }, { text: 'Listed' }),
      await say('lenient', 'Second', { text: 'Wait', calls: [LIST] }, { isStop: true }),
      await say(strict, 'Third', { text: 'So', calls: [LIST, LOOK] }, { text: 'Seen' }),
      await say(strict, 'Fourth', { calls: [LIST] }, { isStop: true }),
      await say(strict, 'Fifth', { text: 'Yes' }),
      await say('lenient', 'Sixth', { calls: [LOOK] }, { text: 'Seen again' }),
      await say(strict, 'Seventh', { calls: [LIST] }, { text: 'Done' }),
      await say(strict, 'Last'),
    ]
    const told = JSON.stringify(asked.at(-1)!.messages)
    const words =
      'First,Listed,Second,Wait,Third,So,Seen,Fourth,Fifth,Yes,Sixth,Seen again,Seventh,Done'
    expect(ends.join()).not.toContain('error')
    expect(words.split(',').filter((word) => !told.includes(word))).toEqual([])
    // Three pieces mean that the picture is told exactly twice, for the third and the sixth turn.
    expect(told.split(PNG.toString('base64'))).toHaveLength(3)
    // What a service wants is known after its first refusal.
    const refused = asked.map(({ refusal }) => JSON.stringify(refusal)).filter(Boolean)
    // The strict service has five turns here, so being refused anew in each of them would exceed
    // this.
    expect(refused.length).toBeLessThanOrEqual(2)
    if (WANTS_ALL_THOUGHTS.includes(strict))
      expect(thoughts[strict]!.slice(0, -1).filter((one) => !told.includes(one))).toEqual([])
  },
)

test('a conversation is handed from each strict service to the next', async () => {
  const { say, asked } = open()
  const services = Object.keys(STRICT_SERVICES) as StrictService[]
  // On the way back each service meets what all the others have said. The last request is sent
  // before its own turn's closing text exists, so the words of that service come from the first
  // round.
  for (const service of [...services, ...services.toReversed()]) {
    expect(await say(service, 'Look', { calls: [LOOK, LIST] }, { text: `By ${service}` })).toBe(
      'end_turn',
    )
  }
  const told = JSON.stringify(asked.at(-1)!.messages)
  expect(services.filter((service) => !told.includes(`By ${service}`))).toEqual([])
  // One piece more than there are pictures, so at least one picture for each service is still
  // told.
  expect(told.split(PNG.toString('base64')).length).toBeGreaterThan(services.length)
})

test('an Anthropic-style service gets every thought as well, though it has signed none', async () => {
  const sent: Body[][] = []
  vi.stubGlobal('fetch', async (_address: string, options: RequestInit) => {
    const { messages } = JSON.parse(String(options.body)) as Body
    sent.push(messages)
    // Refuses until each answer of the model opens with a thought, as the form for missing
    // thoughts makes it.
    const answers = messages.filter(({ role }: Body) => role === 'assistant')
    if (answers.every(({ content }: Body) => content[0].type === 'thinking'))
      return new Response('')
    const message = 'The `content[].thinking` in the thinking mode must be passed back to the API.'
    return new Response(JSON.stringify({ error: { message } }), { status: 400 })
  })
  const messages = [
    { role: 'user' as const, content: 'Hello' },
    assistantMessage({ text: 'Hi', thoughts: [{ text: 'Hm', after: 0 }] }),
    { role: 'user' as const, content: 'Well?' },
    assistantMessage({ text: 'So' }),
    { role: 'user' as const, content: 'Yes' },
  ]
  const { signal } = new AbortController()
  const nobody = { text: () => {}, thought: () => {}, call: () => {}, alive: () => {} }
  const settings = { url: 'http://a.test', key: '', model: 'm', api: 'anthropic-messages' } as const
  const answer = streamAnswer(settings, { system: '', tools: [], signal, messages }, nobody)
  // The accepted request gets an empty stream, which counts as an answer broken off; what matters
  // here is what was sent.
  await expect(answer).rejects.toThrow('模型中断了回答')
  const thoughts = [sent.at(-1)![1], sent.at(-1)![3]].map((one) => one!.content[0].thinking)
  // Two requests: one refused, one accepted. The real thought comes back as it was, and the answer
  // without one gets a blank.
  expect([sent.length, ...thoughts]).toEqual([2, 'Hm', ' '])
})
