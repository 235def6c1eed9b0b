import type { ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { beforeEach, expect, it, vi } from 'vitest'
import { createFakeWindow } from '../../../shell/fakeWindow'
import type { FakeWindow } from '../../../shell/fakeWindow'
import { configureOutboundGuard } from '../http/outboundGuard'
import { startReplyServer } from '../http/testing/replyServer'
import { setSseServiceConfig, sseService } from './sseService'

let window: FakeWindow

beforeEach(() => {
  configureOutboundGuard({ allowPrivateNetwork: true })
  window = createFakeWindow(1, { title: '', width: 1, height: 1 })
  setSseServiceConfig({ getMainWindow: () => window })
})

/** What the page heard: the kind of each message and what it carried. */
const heard = () =>
  window.page.sent.map(([channel, payload]) => {
    const { data, error } = payload as { data?: string; error?: string }
    return [channel.slice(4), data ?? error].filter((part) => part !== undefined)
  })

async function ask(reply: (response: ServerResponse) => void) {
  const { origin, seen } = await startReplyServer((_, response) => reply(response))
  const result = await sseService.request({ url: origin, requestId: 'r', body: '{}' })
  return { result, seen }
}

const STREAM = { 'content-type': 'text/event-stream; charset=utf-8' }

it('hands on the data lines as they come, whole even when a character is cut', async () => {
  const bytes = Buffer.from(
    'event: x\r\ndata: {"a":"é"}\r\n\r\n: note\ndata:\ndata: [DONE]\ndata: last',
  )
  const cut = bytes.indexOf(0xc3) + 1
  const { seen, result } = await ask(async (response) => {
    response.writeHead(200, STREAM).write(bytes.subarray(0, cut))
    await wait(20)
    response.end(bytes.subarray(cut))
  })
  expect(result).toEqual({ success: true })
  expect(heard()).toEqual([['data', '{"a":"é"}'], ['end'], ['data', 'last'], ['end']])
  expect(seen[0]).toMatchObject({ method: 'POST', headers: { 'cache-control': 'no-cache' } })
})

it.each([
  [500, '', { code: 500, msg: 'HTTP 500' }, { success: false, error: 'HTTP 500' }],
  [
    200,
    '{"data":{"request_id":"q","content":"hi"}}',
    { code: 0, data: { conversation_id: 'q', content: 'hi', stop: true, is_final: true } },
    { success: true },
  ],
])('turns the plain reply %i %s into a stream of one', async (status, body, data, outcome) => {
  const { result } = await ask((response) => response.writeHead(status).end(body))
  expect(result).toEqual(outcome)
  expect(heard()).toEqual([['data', JSON.stringify(data)], ['end']])
})

it('tells when a stream breaks off', async () => {
  await ask(async (response) => {
    response.writeHead(200, STREAM).write('data: 1\n')
    await wait(20)
    response.destroy()
  })
  expect(heard()).toEqual([
    ['data', '1'],
    ['error', 'terminated'],
  ])
})

it('keeps one stream for each name, and lets the page end it', async () => {
  const { origin } = await startReplyServer(({ url }, response) => {
    if (url !== '/silent') response.writeHead(200, STREAM).write(`data: ${url}\n`)
  })
  const request = (path: string) => sseService.request({ url: origin + path, requestId: 'r' })
  const silent = request('/silent')
  await wait(20)
  const first = request('/1')
  expect(await silent).toEqual({ success: true, aborted: true })
  await vi.waitFor(() => expect(heard()).toEqual([['data', '/1']]))
  const second = request('/2')
  expect(await first).toEqual({ success: true })
  await vi.waitFor(() => expect(heard()).toHaveLength(2))
  await sseService.abort('r')
  expect(await second).toEqual({ success: true })
  expect(heard()).toEqual([
    ['data', '/1'],
    ['data', '/2'],
  ])
})

it('asks no forbidden address', async () => {
  configureOutboundGuard({ allowPrivateNetwork: false })
  const { result, seen } = await ask((response) => response.end())
  expect(result).toEqual({ success: false, error: '禁止访问回环 / 私网地址: 127.0.0.1' })
  expect([seen, heard()]).toEqual([[], []])
})
