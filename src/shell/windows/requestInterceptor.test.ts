/*
 * Drives the interceptor through a fake session that records what is sent and keeps the listener,
 * so a test can play the browser by pausing requests itself. One test checks that header rules see
 * the page only for its main frame, the other that the main document waits for the preparation.
 */
import { expect, it, vi } from 'vitest'
import type { Session } from '../browser/connection'
import { createAddresses } from '../schemes/addresses'
import { createSchemeRegistry } from '../schemes/schemeRegistry'
import type { HeaderRules, ShellPage } from '../types'
import { interceptRequests } from './requestInterceptor'

async function intercept(headerRules: HeaderRules[], prepared: Promise<unknown>) {
  const sent: Array<[method: string, params: object]> = []
  let pause = (_paused: object) => {}
  const session = {
    send: async (...call: [string, object]) => void sent.push(call),
    on: (_event: string, listener: typeof pause) => void (pause = listener),
  } as unknown as Session
  const addresses = createAddresses('/app')
  await interceptRequests({
    session,
    addresses,
    schemes: createSchemeRegistry('/app', addresses),
    headerRules,
    page: {} as ShellPage,
    mainFrameId: 'main',
    prepared,
    syncAddress: '',
    answerSync: () => ({ status: 200, body: '' }),
    allowDocument: () => true,
  })
  // Drops the Fetch.enable of the set-up, leaving only the answers to paused requests.
  sent.length = 0
  return { sent, pause: (paused: object) => pause(paused) }
}

it('tells the host which answers are for the page itself, and which for a frame inside it', async () => {
  const { sent, pause } = await intercept(
    [{ hosts: ['files.example'], response: (details) => details.page && { allowed: 'yes' } }],
    Promise.resolve(),
  )
  const request = { url: 'https://files.example/a.png' }
  // For 'main' the rule returns new headers, so the response is rewritten; for 'inner' the details
  // hold no page, the rule returns undefined and the response goes on unchanged.
  for (const frameId of ['main', 'inner'])
    pause({ requestId: frameId, frameId, request, resourceType: 'Fetch', responseStatusCode: 200 })
  expect(sent).toEqual([
    [
      'Fetch.continueResponse',
      {
        requestId: 'main',
        responseCode: 200,
        responseHeaders: [{ name: 'allowed', value: 'yes' }],
      },
    ],
    ['Fetch.continueRequest', { requestId: 'inner' }],
  ])
})

it('holds the page back until the browser has taken its bridge', async () => {
  let resolve = () => {}
  const promise = new Promise<void>((done) => (resolve = done))
  const { sent, pause } = await intercept([], promise)
  const request = { url: 'http://page.localhost/out/index.html' }
  pause({ requestId: 'page', frameId: 'main', request, resourceType: 'Document' })
  // Lets all pending promise steps run first; without this turn the empty list would prove
  // nothing.
  await new Promise(setImmediate)
  expect(sent).toEqual([])
  resolve()
  await vi.waitFor(() => expect(sent[0]?.[0]).toBe('Fetch.continueRequest'))
})
