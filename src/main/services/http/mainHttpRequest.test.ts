/*
 * Checks the host's client against real servers on this machine: how a reply is read, what the
 * time limit covers, how failures are worded, where redirects may lead and what reaches the log.
 * Failures are compared as plain results, since the client resolves even when no reply came.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { hostLog } from '../log/hostLog'
import { mainHttpRequest } from './mainHttpRequest'
import { configureOutboundGuard } from './outboundGuard'
import { replyJson, startReplyServer } from './testing/replyServer'

beforeEach(() => configureOutboundGuard({ allowPrivateNetwork: true }))
afterEach(() => void vi.useRealTimers())

const EXPIRED = { status: 401, error: '登录已过期，请重新登录' }

// Text that cannot be read as JSON comes back as it is. The last row has status 200 and still ends
// as an expired sign-in, because the body decides there.
it.each([
  ['JSON', 200, 'application/json', '{"a":1}', { status: 200, data: { a: 1 } }],
  ['JSON served as text', 200, 'text/plain', '[1]', { status: 200, data: [1] }],
  ['text with a leading blank', 200, 'text/plain', ' [1]', { status: 200, data: ' [1]' }],
  ['broken JSON', 200, 'application/json', '{"a"', { status: 200, data: '{"a"' }],
  ['a failure with a body', 503, 'application/json', '{"b":2}', { status: 503, data: { b: 2 } }],
  ['a refused token', 401, 'application/json', '{"a":1}', EXPIRED],
  ['a refused token in text', 401, 'text/plain', 'no', EXPIRED],
  ['a refusal of the gateway before it', 200, 'text/html', '<p>UNAUTHENTICATED</p>', EXPIRED],
])('reads %s', async (_, status, type, body, result) => {
  const { origin } = await startReplyServer((__, response) =>
    response.writeHead(status, { 'content-type': type }).end(body),
  )
  expect(await mainHttpRequest({ url: origin })).toEqual(result)
})

it('gives bytes as Base64 whatever the status', async () => {
  // 'é' is the two bytes C3 A9, in Base64 'w6k='. The 401 keeps its data because the base64 branch
  // returns before readReply.
  const { origin } = await startReplyServer((_, response) => response.writeHead(401).end('é'))
  const result = await mainHttpRequest({ url: origin, responseType: 'base64' })
  expect(result).toEqual({ status: 401, data: 'w6k=' })
})

it('limits the time until the reply begins, not until it ends', async () => {
  let end = () => {}
  const { origin } = await startReplyServer(({ url }, response) => {
    // Never answers, so only the time limit can end this request.
    if (url === '/late') return
    // The first write sends the head along, so fetch resolves while the body is still open.
    response.writeHead(200).write('slow ')
    end = () => response.end('body')
  })
  // Must come before the requests, so that their limits run on the faked clock. Only these two
  // functions are replaced; the sockets go on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const fetched = vi.spyOn(globalThis, 'fetch')
  const request = (path: string) => mainHttpRequest({ url: origin + path, timeoutMs: 150 })
  const both = [request('/late'), request('/body')]
  // Waits for the head of '/body', the second fetch. If the clock moved earlier, the limit would
  // end both requests.
  await fetched.mock.results[1]!.value
  await vi.advanceTimersByTimeAsync(150)
  // By now the server has put the real function into `end`, as it does so in the same step that
  // sends the head.
  end()
  expect(await Promise.all(both)).toEqual([
    { status: 500, error: 'net.request timeout after 150ms', isLate: true },
    { status: 200, data: 'slow body' },
  ])
})

it('tells why no reply came', async () => {
  const { origin } = await startReplyServer((_, response) => response.destroy())
  expect(await mainHttpRequest({ url: 'http://127.0.0.1:9' })).toMatchObject({ status: 500 })
  const { status, error } = await mainHttpRequest({ url: origin })
  // The code in brackets is taken from the `cause` of the fetch error, without which the message
  // would only say that the fetch failed.
  expect({ status, error }).toEqual({ status: 500, error: 'fetch failed (UND_ERR_SOCKET)' })
})

// The first server is reached although private networks are forbidden, because judging the first
// address is left to the caller. The redirect from there is refused before the target sees a
// request.
it('reaches this machine for the host, but follows nobody there', async () => {
  const target = await startReplyServer((_, response) => response.end('secret'))
  const { origin } = await startReplyServer((_, response) =>
    response.writeHead(302, { location: target.origin }).end(),
  )
  configureOutboundGuard({ allowPrivateNetwork: false })
  expect(await mainHttpRequest({ url: origin })).toEqual({
    status: 500,
    error: '禁止访问回环 / 私网地址: 127.0.0.1',
  })
  expect(target.seen).toEqual([])
})

it('writes no secret to the log, wherever it travels', async () => {
  const lines: string[] = []
  const keep = (...args: unknown[]) => void lines.push(args.join(' '))
  vi.spyOn(hostLog, 'debug').mockImplementation(keep)
  vi.spyOn(hostLog, 'error').mockImplementation(keep)
  const secret = 'TOP-SECRET-VALUE'
  const { origin } = await startReplyServer(({ url }, response) => {
    // The paths take different ways through the log: a cut connection goes through the failure
    // branch, '/text' sends a body that is not JSON, and the others send JSON.
    if (url.startsWith('/cut')) return response.destroy()
    if (url.startsWith('/text')) return response.writeHead(401).end(`token=${secret}`)
    return replyJson(response, { token: secret, installed_skills: [] })
  })
  for (const path of ['/json', '/text', '/cut', '/runtime/update'])
    await mainHttpRequest({
      url: `${origin}${path}?ticket=${secret}`,
      method: 'POST',
      headers: { Authorization: secret, Cookie: `id=${secret}`, Empty: null },
      body: JSON.stringify({ login_ticket: secret }),
    })
  // Guards against an empty list, with which the next check would pass. Ahead of the reply, `send`
  // hands over three lines for each of four requests, so more than 12 also asks for lines about
  // the outcome.
  expect(lines.length).toBeGreaterThan(12)
  expect(lines.filter((line) => line.includes(secret))).toEqual([])
})
