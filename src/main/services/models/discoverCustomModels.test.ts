/*
 * Runs model discovery against a real HTTP server on the loopback address, started anew by the
 * tests that need one and closed after each. The cases cover the address and headers that are
 * asked, how answers of different forms become models, and which text a failure gives. The last
 * table swaps in the public network, which must refuse such local addresses.
 */
import { createServer, request } from 'node:http'
import type { IncomingHttpHeaders, RequestListener, Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, test } from 'vitest'
import { discoverCustomModels } from './discoverCustomModels'
import { publicModelNetwork } from './modelNetwork'
import { readModelList } from './readModelList'

const KEY = 'sk-very-secret'
const local = { validateUrl: async () => {}, request }

let server: Server | undefined
// Answers that were left open would keep their connections, and with them the server, alive.
afterEach(() => {
  server?.closeAllConnections()
  server?.close()
})

async function serve(answer: RequestListener): Promise<string> {
  server = createServer(answer)
  // Port 0 lets the system pick a free one, which is read back once the server listens.
  await new Promise<void>((resolve) => server!.listen(0, '127.0.0.1', resolve))
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}

const ask = (baseURL: string, api = 'openai-completions') =>
  discoverCustomModels(local, { baseURL, api, apiKey: KEY })

// One trailing slash is dropped, and for the Anthropic form a trailing `/v1` too, so `/api` and
// `/api/v1/` both end at `/api/v1/models`.
test.each([
  ['openai-completions', '/v1/', '/v1/models', { authorization: `Bearer ${KEY}` }],
  ['openai-responses', '/v1', '/v1/models', { authorization: `Bearer ${KEY}` }],
  ['anthropic-messages', '/api', '/api/v1/models?limit=1000', { 'x-api-key': KEY }],
  ['anthropic-messages', '/api/v1/', '/api/v1/models?limit=1000', { 'x-api-key': KEY }],
])('a service of %s at %s is asked at %s', async (api, base, path, headers) => {
  const asked: Array<[string | undefined, IncomingHttpHeaders]> = []
  const origin = await serve((incoming, response) => {
    asked.push([incoming.url, incoming.headers])
    response.end('{"data":[]}')
  })
  expect(await ask(origin + base, api)).toEqual([])
  expect(asked).toEqual([[path, expect.objectContaining(headers)]])
})

const many = Array.from({ length: 300 }, (_, index) => ({ id: `m${index}` }))
// Of 300 models 256 stay. The first of two equal ids wins, while a blank id and one of 257
// characters are dropped. A `name` that isn't text gives way to `display_name`, and in a record
// the key `b` beats the `id` inside it.
test.each([
  [{ data: many }, many.slice(0, 256)],
  [
    {
      data: [{ id: 'a', name: 'A' }, { id: 'a', name: 'B' }, { id: ' ' }, { id: 'x'.repeat(257) }],
    },
    [{ id: 'a', name: 'A' }],
  ],
  [{ data: [{ id: 'c', display_name: 'C', name: null }, null, 'd'] }, [{ id: 'c', name: 'C' }]],
  [{ models: { a: {}, b: { id: 'other', name: 'B' } } }, [{ id: 'a' }, { id: 'b', name: 'B' }]],
])('an answer is read in its own form', async (answer, models) => {
  const origin = await serve((_, response) => response.end(JSON.stringify(answer)))
  expect(await ask(origin)).toEqual(models)
})

// The echoed key comes out as `***`, and the redirect is reported, not followed.
test.each([
  [401, `{"error":{"message":"Bad  key ${KEY}"}}`, 'API Key 无效或已过期（HTTP 401）：Bad key ***'],
  [404, '', '接口路径不存在，请检查 Base URL 是否正确（HTTP 404）'],
  [503, '<p>Busy\n</p>', '模型服务端错误（HTTP 503）：<p>Busy </p>'],
  [302, '{"message":"Moved"}', '模型发现请求失败（HTTP 302）：Moved'],
  [200, '[]', '模型发现返回无效数据'],
  [200, '<html>', '请检查 Base URL（Unexpected token'],
  [200, ' '.repeat(5 * 1024 * 1024), '模型发现响应过大'],
])('an answer of %i is told to the user', async (status, body, text) => {
  const origin = await serve((_, response) => response.writeHead(status).end(body))
  await expect(ask(origin)).rejects.toThrow(text)
})

test('a service that breaks off, is silent or is not there is told apart', async () => {
  const origin = await serve(({ url }, response) => {
    if (url === '/nonsense/models')
      return response.socket!.end('HTTP/1.1 200 OK\r\ntransfer-encoding: chunked\r\n\r\nno\r\n')
    response.write('{')
    // Breaks the connection off only after the first byte of the body has been written.
    if (url === '/broken/models') setImmediate(() => response.destroy())
  })
  for (const path of ['broken', 'nonsense'])
    await expect(ask(`${origin}/${path}`)).rejects.toThrow('模型发现请求失败（网络中断）')
  // Calls the reader directly to pass a limit of 100 ms, which the message shows as 0.1 seconds.
  const silent = readModelList(local, new URL(origin), {}, 100)
  await expect(silent).rejects.toThrow('模型发现超时（0.1 秒）')
  server!.closeAllConnections()
  server!.close()
  await expect(ask(origin)).rejects.toThrow('模型发现请求失败：connect ECONNREFUSED')
})

test.each([
  ['http://models.example', '模型发现只支持 HTTPS'],
  ['https://127.0.0.1:1', '模型发现拒绝非公网地址'],
  ['https://[::1]:1', '模型发现拒绝非公网地址'],
  ['https://localhost:1', '模型发现拒绝非公网地址'],
])('users reach nothing at %s', async (baseURL, text) => {
  const request = { baseURL, api: 'openai-completions' }
  await expect(discoverCustomModels(publicModelNetwork, request)).rejects.toThrow(text)
})
