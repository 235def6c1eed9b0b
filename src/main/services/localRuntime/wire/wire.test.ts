import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { callZuvRpc } from './callZuvRpc'
import { performHandshake } from './handshake'

type Reply = [status: number, headers: Record<string, string | string[]>, body?: string]

let replies: Record<string, Reply> = {}
const server = createServer((request, response) => {
  const [status, headers, body = ''] = replies[request.url!.split('?')[0]!] ?? [404, {}]
  response.writeHead(status, headers).end(body)
})
let origin = ''
beforeAll(async () => {
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
})
afterAll(() => void server.close())

const cookies = { 'set-cookie': ['theme=dark', 'zuv-auth-x=secret; Path=/; HttpOnly'] }
const cookie = 'zuv-auth-x=secret'

test.each<[Reply, Reply, object]>([
  [[302, cookies], [500, {}], { cookie, via: 'connect' }],
  [[200, {}], [200, cookies], { cookie, via: 'fallback' }],
  [[302, {}], [200, cookies], { code: 'AUTH_NO_COOKIE' }],
  [[200, {}], [200, {}], { code: 'AUTH_NO_COOKIE' }],
  [[401, {}], [200, cookies], { code: 'AUTH_REQUIRED' }],
  [[200, {}], [403, {}], { code: 'AUTH_FORBIDDEN' }],
])('a door that answers %j and then %j gives %j', async (connect, root, expected) => {
  replies = { '/connect': connect, '/': root }
  const outcome = performHandshake({ origin, token: 't' }).catch((error: unknown) => error)
  expect(await outcome).toMatchObject(expected)
})

test.each([
  ['{"result":{"ok":true,"value":1}}', 1],
  ['{"ok":true,"value":2}', 2],
  ['{"ok":true}', undefined],
  ['{"result":{"ok":false,"error":{"code":"BUSY","message":"later"}}}', { code: 'BUSY' }],
  ['{"ok":false}', { code: 'RPC_ERROR', message: 'RPC a/b 返回 ok=false' }],
  ['<html>', { code: 'RPC_BAD_RESPONSE', message: 'RPC a/b 返回非 JSON（status=500）：<html>' }],
  ['3', { code: 'RPC_BAD_RESPONSE' }],
])('the answer %s means %j', async (body, expected) => {
  replies = { '/api/a/b': [500, {}, body] }
  const outcome = await callZuvRpc({ origin, cookie }, 'a/b').catch((error: unknown) => error)
  if (typeof expected === 'object') expect(outcome).toMatchObject(expected)
  else expect(outcome).toBe(expected)
})

test('nobody there is told from somebody who takes too long', async () => {
  const nobody = { origin: 'http://127.0.0.1:1', cookie }
  await expect(callZuvRpc(nobody, 'a/b')).rejects.toMatchObject({ code: 'RPC_UNREACHABLE' })
  const silent = createServer(() => {}).listen(0, '127.0.0.1')
  await new Promise((resolve) => silent.once('listening', resolve))
  const address = `http://127.0.0.1:${(silent.address() as AddressInfo).port}`
  const late = callZuvRpc({ origin: address, cookie }, 'a/b', {}, 20)
  await expect(late).rejects.toMatchObject({ name: 'TimeoutError' })
  silent.closeAllConnections()
  silent.close()
})
