/*
 * Tests the page's way to the network from end to end: which answers report an expired sign-in,
 * and that a refused address receives no request.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { setAuthExpiredHandler } from './authExpired'
import { httpService } from './httpService'
import { configureOutboundGuard } from './outboundGuard'
import { startReplyServer } from './testing/replyServer'

beforeEach(() => {
  installShell(createFakeShell().shell)
  configureOutboundGuard({ allowPrivateNetwork: true })
})

// A signal needs a 401, a token under either header name in any case, and a scope other than
// 'inspiration'. The last three rows each lack one of these.
it.each([
  [{ headers: { Authorization: 'current' } }, 401, ['ipc-proxy', 'current']],
  [{ headers: { TOKEN: 'current' } }, 401, ['ipc-proxy', 'current']],
  [{ headers: { Authorization: 'current' }, authScope: 'inspiration' }, 401, []],
  [{ headers: { Accept: '*/*' } }, 401, []],
  [{ headers: { Authorization: 'current' } }, 403, []],
])('%j answered by %i signals an expired sign-in: %j', async (request, status, signals) => {
  const handler = vi.fn()
  setAuthExpiredHandler(handler)
  const { origin } = await startReplyServer((_, response) => response.writeHead(status).end('no'))
  expect((await httpService.request({ url: origin, ...request })).status).toBe(status)
  // flat() joins the arguments of all calls: one call gives two entries, a second would give four,
  // none gives an empty list.
  expect(handler.mock.calls.flat()).toEqual(signals)
})

it('sends nothing to a forbidden address', async () => {
  const { origin, seen } = await startReplyServer((_, response) => response.end())
  configureOutboundGuard({ allowPrivateNetwork: false })
  const reason = '禁止访问回环 / 私网地址: 127.0.0.1'
  expect(await httpService.request({ url: origin })).toEqual({ status: 400, error: reason })
  expect(seen).toEqual([])
})
