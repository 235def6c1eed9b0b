/*
 * Plays whole turns of the agent against a stubbed global fetch, and checks how long it keeps
 * asking after failures and how the turn ends. Waits through node:timers/promises only move a
 * faked Date forward, so minutes pass at once. `play` gathers the delays that the turn reports as
 * `retry` signs, and the outcome as a stop reason or an error message.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createModelAgent } from '..'
import type { Turn } from '..'
import { turnWith } from '../testing/turnWith'

/** So much longer than it should does the next wait take. */
let oversleptMs = 0
/** Nobody waits for real: the clock is put forward. */
vi.mock('node:timers/promises', () => ({
  // Takes the oversleeping into one wait only: it is set back to 0 here, so later waits last just
  // as long as asked.
  async setTimeout(ms: number) {
    vi.setSystemTime(Date.now() + ms + oversleptMs)
    oversleptMs = 0
  },
}))
beforeEach(() => {
  // Only Date is faked by default; real timers keep working for whatever else the turn uses.
  vi.useFakeTimers({ toFake: ['Date'] })
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

const MINUTE = 60_000

const answer = (delta: object) =>
  new Response(`data: ${JSON.stringify({ choices: [{ delta, finish_reason: 'stop' }] })}\n\n`)
const call = { index: 0, id: 'c1', function: { name: 'update_plan', arguments: '{}' } }

/** How long a turn waits for a service that answers so; the last answer is given from then on. */
async function play(...answers: Array<() => Response>) {
  // With answers A, B and C, requests get A, B, C, C and so on, as the last is never shifted off.
  const fetch = async () => (answers.length > 1 ? answers.shift()! : answers[0]!)()
  vi.stubGlobal('fetch', fetch)
  const waits: number[] = []
  const sign: Turn['sign'] = (given) => {
    if (given.type === 'retry') waits.push(given.delayMs)
  }
  const agent = createModelAgent({ url: 'http://a.test', key: '', model: 'm' })
  // A failed turn becomes its message, so that tests compare success and failure in the same
  // field.
  const end = await agent.run(turnWith('.', { sign })).catch((error: Error) => error.message)
  return { end, waits, waited: waits.reduce((sum, wait) => sum + wait, 0) }
}

/**
 * `retryAfter` is called only when the response is made, so a date in it counts from the faked
 * clock at that moment.
 */
const refusal = (status: number, message: string, retryAfter?: () => string) => () =>
  new Response(JSON.stringify({ error: { message } }), {
    status,
    headers: retryAfter && { 'retry-after': retryAfter() },
  })
const unreachable = () => {
  throw new TypeError('fetch failed', { cause: { code: 'ECONNREFUSED' } })
}

// The tool call in the first answer makes the agent ask a second time, and only that request
// fails, when the service has already been heard.
test('a service that was heard before is waited for, one that never was perhaps has a wrong address', async () => {
  const [never, later] = [
    await play(unreachable),
    await play(() => answer({ tool_calls: [call] }), unreachable),
  ]
  expect([never.end, later.end]).toEqual(Array(2).fill(expect.stringMatching('ECONNREFUSED')))
  expect(never.waited).toBeLessThanOrEqual(10_000)
  expect(later.waited).toBeGreaterThan(3 * MINUTE)
  expect(later.waited).toBeLessThanOrEqual(4 * MINUTE)
})

// The status alone doesn't decide: 429 stands here with both outcomes.
test.each([
  [503, 'The load balancer found no server', true],
  [429, 'Quota exceeded for requests per minute, see your plan and billing', true],
  [429, 'Rate limit on tokens per min (TPM). Add a payment method: /account/billing', true],
  [429, 'You exceeded your current quota. Please retry in 34.07s.', true],
  [429, '已超过每分钟额度', true],
  [429, 'You exceeded your current quota, please check your billing', true],
  [429, 'Quota exceeded for requests per day. Try again in 7m12s. See /account/billing', false],
  [403, 'insufficient_balance', false],
])('%i "%s" passes: %s', async (status, message, passes) => {
  const { end } = await play(refusal(status, message), () => answer({ content: 'Hi' }))
  expect(end).toBe(passes ? 'end_turn' : `${status} ${message}`)
})

test('a service is left alone as long as it wants, but nobody waits longer than four minutes', async () => {
  const inTime = (ms: number) => () => new Date(Date.now() + ms).toUTCString()
  const ask = (retryAfter: () => string) =>
    play(refusal(429, 'Slow down', retryAfter), () => answer({ content: 'Hi' }))
  expect(await ask(() => '20')).toMatchObject({ end: 'end_turn', waits: [20_000] })
  const { waited } = await ask(inTime(MINUTE))
  // An HTTP date has whole seconds, so up to 999 ms are lost from the minute.
  expect(Math.abs(waited - MINUTE)).toBeLessThan(1000)
  // 241 s is over the 240 s limit, so the turn fails at once, without a first wait.
  expect(await ask(() => '241')).toMatchObject({ end: '429 Slow down', waits: [] })
})

test('the hour for which a machine slept was no waiting', async () => {
  // The first wait takes an hour more than asked; a second failure follows, and the turn must
  // still go on to the answer.
  oversleptMs = 60 * MINUTE
  const { end } = await play(refusal(503, 'Busy'), refusal(503, 'Busy'), () =>
    answer({ content: 'Hi' }),
  )
  expect(end).toBe('end_turn')
})

test('a model on this machine may read for an hour', async () => {
  // Interval and timeout are faked too, because the beat for a local address and the slow fetch
  // below run on them.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval', 'setTimeout'] })
  const read = () =>
    new Promise<Response>((done) => setTimeout(() => done(answer({ content: 'Hi' })), 60 * MINUTE))
  vi.stubGlobal('fetch', read)
  const signs: number[] = []
  const agent = createModelAgent({ url: 'http://127.0.0.1:11434/v1', key: '', model: 'm' })
  const turn = agent.run(turnWith('.', { sign: () => void signs.push(Date.now()) }))
  await vi.advanceTimersByTimeAsync(60 * MINUTE)
  expect(await turn).toBe('end_turn')
  // A beat each 60 s gives about 60 signs in the hour, and the agent's own 20 s spacing holds none
  // of them back.
  expect(signs.length).toBeGreaterThan(30)
})
