/*
 * Two tests check requests that the page leaves to the program through window.api: an event stream
 * from another origin, and posts with a sign-in token. The second follows the token the program
 * holds, which a refusal may clear only if the refused token is the current one. It ends by
 * expiring all tokens, so the sign-in is lost from there on.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { useProgram } from '../support/useProgram'

const own = useProgram()

test('an event stream of another origin reaches the page', async () => {
  // Sends two events at once, each ended by a blank line, and closes. Port 0 lets the system pick
  // a free one, which is known once the server is listening.
  const server = createServer((_, response) =>
    response.writeHead(200, { 'content-type': 'text/event-stream' }).end('data: 1\n\ndata: 2\n\n'),
  ).listen(0, '127.0.0.1')
  await new Promise((resolve) => server.on('listening', resolve))
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  const heard = await own.program.page.evaluate(async (address) => {
    const lines: unknown[] = []
    // Both listeners are in place before the request, since the end of so short a stream could
    // otherwise pass unheard.
    const stop = window.api.onSseData((message) => lines.push(message))
    const ended = new Promise((resolve) => window.api.onSseEnd(resolve))
    await window.api.sseRequest({ url: address, requestId: 'r' })
    await ended
    stop()
    return lines
  }, url)
  server.close()
  // The data arrive as strings, in order, each with the id of the request that asked for them.
  expect(heard).toEqual(['1', '2'].map((data) => ({ requestId: 'r', data })))
})

test('only the refusal of the current sign-in ends it, and updates are still offered', async () => {
  const { services } = own.workplace
  // Answers the reply together with the token that the program holds afterwards, so one comparison
  // shows both.
  const ask = (token: string) =>
    own.program.page.evaluate(
      async (url, Authorization) => {
        const headers = { Authorization, 'Content-Type': 'application/json' }
        const reply = await window.api.httpRequest({ url, method: 'POST', headers, body: '{}' })
        return { reply, token: await window.api.getAuthToken() }
      },
      `${services.origin}/zobrin/token/v1/userinfo`,
      token,
    )
  const refused = { status: 401, error: '登录已过期，请重新登录' }
  const current = await own.program.page.evaluate(() => window.api.getAuthToken())
  // The reply is the same 401 as for the current token, yet the sign-in is kept.
  expect(await ask('of an earlier sign-in')).toEqual({ reply: refused, token: current })

  services.faults.set({ expireTokens: true })
  expect(await ask(current)).toEqual({ reply: refused, token: '' })
  await own.program.page.waitForSelector('.signed-out')
  // Asks with the token that was just refused: the update check must succeed regardless.
  const update = await own.program.page.evaluate(
    (token) => window.api.checkUpdate({ token }),
    current,
  )
  expect(update).toMatchObject({ success: true, hasUpdate: false, currentVersion: '1.0.0' })
})
