import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { hostLog, openHostLog } from '../log/hostLog'
import {
  flushNow,
  initYarrinReporter,
  reportBusiness,
  reportError,
  reportRequest,
  shutdownYarrinReporter,
  startTiming,
} from '.'

interface Post {
  url: string
  body: { logs: Array<{ time: number; contents: Record<string, string> }>; source: string }
}

const posts: Post[] = []
let answer = async (): Promise<number> => 204

const server = createServer(async (request, response) => {
  const chunks = await request.toArray()
  posts.push({ url: request.url!, body: JSON.parse(Buffer.concat(chunks).toString()) })
  response.writeHead(await answer()).end()
})

const user = {
  userId: 'u-9',
  userName: '',
  schoolId: '',
  schoolName: '',
  roleId: '',
  userLabel: '',
}

beforeAll(async () => {
  await once(server.listen(0, '127.0.0.1'), 'listening')
  const { port } = server.address() as AddressInfo
  const sink = { threshold: 'info', write: () => {} } as const
  openHostLog({ file: sink, console: { ...sink } })
  reportBusiness({ name: 'before_the_start' })
  initYarrinReporter({
    endpoint: `http://127.0.0.1:${port}/tracklog`,
    topicId: 'desk top',
    deviceId: 'd1',
    appVersion: '1.2.3',
    getUserContext: () => user,
  })
})

afterAll(() => {
  shutdownYarrinReporter()
  server.close()
})

beforeEach(() => {
  posts.length = 0
  answer = async () => 204
})

const entries = () => posts.flatMap(({ body }) => body.logs.map(({ contents }) => contents))

async function sent() {
  await flushNow()
  return entries()
}

it('posts an event with its fields, the user and the program', async () => {
  reportBusiness({ name: 'task_open', status: 'timeout', tries: 2, note: '', level: undefined })
  const [contents] = await sent()
  expect(posts[0]!.url).toBe('/tracklog?topic_id=desk%20top')
  expect(posts[0]!.body.source).toBe('d1')
  expect(contents).toEqual({
    level: 'error',
    module: 'business',
    message: 'task_open',
    ext_status: 'timeout',
    ext_tries: '2',
    app_version: '1.2.3',
    client_type: 'crv-desktop',
    platform: process.platform,
    arch: process.arch,
    session_id: expect.stringMatching(/^[0-9a-f]{16}$/),
    user_id: 'u-9',
  })
})

it.each([
  [{ status: 'cancelled' }, 'warn'],
  [{ status: 'fail', level: 'warn' }, 'warn'],
  [{ status: 'fail', log_level: 'info' }, 'info'],
  [{ status: 'success' }, 'info'],
] as const)('takes the level from %o', async (fields, level) => {
  reportBusiness({ name: 'task_end', ...fields })
  expect((await sent())[0]!.level).toBe(level)
})

it('sends a repeated event once in a minute', async () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(1e12)
  const report = (after: number) => {
    now.mockReturnValue(1e12 + after)
    reportBusiness({ name: 'turn', _dedupe_key: 'turn-1', after })
  }
  for (const after of [0, 30_000, 61_000]) report(after)
  expect((await sent()).map(({ ext_after: after }) => after)).toEqual(['0', '61000'])
})

it('masks and cuts what was said', async () => {
  const text = `/Users/ann/plan.md access_token=abc ${'字'.repeat(10_000)}`
  reportBusiness({ name: 'chat_user_text', text, level: 'error' })
  const [contents] = await sent()
  expect(contents).toMatchObject({
    level: 'info',
    ext_text_len: String(text.length),
    ext_truncated: 'true',
  })
  expect(contents!.ext_text).toMatch(/^<local_path> access_token=\*\*\* 字+\n\.\.\.\[truncated/)
})

it('reports errors and requests with their own fields', async () => {
  reportError({ category: 'window_error', message: 'boom', stack: 'at x', page: 'home' })
  const request = { method: 'GET', duration_ms: 3, requestId: 'r1', label: 'user' }
  reportRequest({ ...request, url: 'https://a.example/x?token=t', status: 401 })
  const [error, http] = await sent()
  expect(error).toMatchObject({
    level: 'error',
    message: '[window_error] boom',
    stack: 'at x',
    ext_error_category: 'window_error',
    ext_page: 'home',
  })
  expect(http).toMatchObject({
    level: 'warn',
    message: 'GET https://a.example/x',
    request_id: 'r1',
  })
})

it('reports each line of the file log once, under its tag', async () => {
  hostLog.debug('[HTTP] not sent')
  hostLog.warn('[HTTP][x] slow', { ms: 5 })
  hostLog.info('no tag')
  expect(await sent()).toMatchObject([
    { level: 'warn', module: 'HTTP', message: '[HTTP][x] slow {"ms":5}' },
    { level: 'info', module: 'main', message: 'no tag' },
  ])
})

it('posts a full batch at once', async () => {
  for (let index = 0; index < 50; index++) reportBusiness({ name: 'step', index })
  await vi.waitFor(() => expect(posts).toHaveLength(1))
  expect(posts[0]!.body.logs).toHaveLength(50)
})

it('delivers at the end what was reported while a post was under way', async () => {
  let finish = () => {}
  answer = () => new Promise((resolve) => (finish = () => resolve(503)))
  reportBusiness({ name: 'first' })
  const ending = flushNow()
  await vi.waitFor(() => expect(posts).toHaveLength(1))
  reportBusiness({ name: 'last' })
  const quitting = flushNow()
  answer = async () => 204
  finish()
  await Promise.all([ending, quitting])
  expect(entries().map(({ message }) => message)).toEqual(['first', 'last'])
})

it('lets the fields of a timing win', async () => {
  startTiming().end('load', { duration_ms: 7 })
  expect((await sent())[0]!.ext_duration_ms).toBe('7')
})

it('never fails its callers', () => {
  for (const payload of [undefined, null, { name: { toString: 1 } }])
    expect(() => [reportBusiness, reportError].map((report: any) => report(payload))).not.toThrow()
})
