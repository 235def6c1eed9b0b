import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { useProgram } from '../support/useProgram'

const own = useProgram()

test('an event stream of another origin reaches the page', async () => {
  const server = createServer((_, response) =>
    response.writeHead(200, { 'content-type': 'text/event-stream' }).end('data: 1\n\ndata: 2\n\n'),
  ).listen(0, '127.0.0.1')
  await new Promise((resolve) => server.on('listening', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  const heard = await own.program.page.evaluate(async (address) => {
    const lines: unknown[] = []
    const stop = window.api.onSseData((message) => lines.push(message))
    const ended = new Promise((resolve) => window.api.onSseEnd(resolve))
    await window.api.sseRequest({ url: address, requestId: 'r' })
    await ended
    stop()
    return lines
  }, url)
  server.close()
  expect(heard).toEqual(['1', '2'].map((data) => ({ requestId: 'r', data })))
})

test('a refused token tells the page that the sign-in has expired, but updates are still offered', async () => {
  const { origin } = own.workplace.services
  const outcome = await own.program.page.evaluate(async (address) => {
    const expired = new Promise((resolve) => window.api.events.on('auth:expired', resolve))
    const headers = { Authorization: 'stale', 'Content-Type': 'application/json' }
    const url = `${address}/zobrin/token/v1/userinfo`
    const reply = await window.api.httpRequest({ url, method: 'POST', headers, body: '{}' })
    const update = await window.api.checkUpdate({ token: 'stale' })
    return { reply, expired: await expired, update }
  }, origin)
  expect(outcome).toMatchObject({
    reply: { status: 401, error: '登录已过期，请重新登录' },
    expired: { source: 'ipc-proxy' },
    update: { success: true, hasUpdate: false, currentVersion: '1.0.0' },
  })
})
