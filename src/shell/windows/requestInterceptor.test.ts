import { expect, it } from 'vitest'
import type { Session } from '../browser/connection'
import { createAddresses } from '../schemes/addresses'
import { createSchemeRegistry } from '../schemes/schemeRegistry'
import type { ShellPage } from '../types'
import { interceptRequests } from './requestInterceptor'

it('tells the host which answers are for the page itself, and which for a frame inside it', async () => {
  const sent: Array<[method: string, params: object]> = []
  let pause = (_paused: object) => {}
  const session = {
    send: async (...call: [string, object]) => void sent.push(call),
    on: (_event: string, listener: typeof pause) => void (pause = listener),
  } as unknown as Session
  const addresses = createAddresses('/app')
  const page = {} as ShellPage
  await interceptRequests({
    session,
    addresses,
    schemes: createSchemeRegistry('/app', addresses),
    headerRules: [
      { hosts: ['files.example'], response: (details) => details.page && { allowed: 'yes' } },
    ],
    page,
    mainFrameId: 'main',
    syncAddress: '',
    answerSync: () => ({ status: 200, body: '' }),
    allowDocument: () => true,
  })
  const request = { url: 'https://files.example/a.png' }
  for (const frameId of ['main', 'inner'])
    pause({ requestId: frameId, frameId, request, resourceType: 'Fetch', responseStatusCode: 200 })
  expect(sent.slice(1)).toEqual([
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
