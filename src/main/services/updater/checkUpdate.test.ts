/*
 * Checks the update request against a real local HTTP server: which tokens are sent in which
 * order, what the body holds and how the reply is translated. Reporting and the application's
 * version are mocked, so the expected values are fixed.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { replyJson, startReplyServer } from '../http/testing/replyServer'
import { reportBusiness } from '../report'
import { checkUpdate } from './checkUpdate'
import { setUpdaterServiceConfig } from './config'

// Mocked so that the last test step of each token can read the reported auth_fallback.
vi.mock('../report', () => ({ reportBusiness: vi.fn(), reportRequest: vi.fn() }))
vi.mock('../config/appConfig', () => ({ getAppVersion: () => '1.0.0', getAppName: () => 'App' }))

beforeEach(() => {
  vi.mocked(reportBusiness).mockClear()
  installShell(createFakeShell().shell)
})

/** A backend that knows one token and everybody without a name. */
async function startBackend(reply: unknown = { has_update: 1, latest_version: '2.0.0' }) {
  const { seen, origin } = await startReplyServer(({ headers }, response) => {
    // A request without the header counts as an empty token, which the pattern does not match, so
    // it gets 401.
    const isKnown = /^(good|fakeid-.*)$/.test(headers.authorization ?? '')
    if (isKnown) replyJson(response, reply)
    else replyJson(response, {}, 401)
  })
  setUpdaterServiceConfig({
    apiUrl: `${origin}/zobrin`,
    anonymousToken: 'fakeid-anonymous',
    getMainWindow: () => undefined,
  })
  return { seen, tokens: () => seen.map(({ headers }) => headers.authorization) }
}

// An anonymous token is accepted at once and needs no second request. A stale one gets 401 and is
// followed by the configured anonymous token. An empty one is sent as no header at all, hence
// undefined in the list.
it.each([
  ['good', ['good'], 'none'],
  ['fakeid-device', ['fakeid-device'], 'none'],
  ['stale', ['stale', 'fakeid-anonymous'], 'anonymous'],
  ['', [undefined, 'fakeid-anonymous'], 'anonymous'],
])('with the token "%s" asks as %j', async (token, asked, fallback) => {
  const { seen, tokens } = await startBackend()
  expect(await checkUpdate({ token })).toEqual({
    success: true,
    hasUpdate: true,
    latestVersion: '2.0.0',
    downloadUrl: '',
    releaseNotes: '',
    forceUpdate: false,
    currentVersion: '1.0.0',
    arch: 'x64',
  })
  expect(tokens()).toEqual(asked)
  // The path of apiUrl stays in front of the endpoint.
  expect(seen[0]!.url).toBe('/zobrin/scrivell/v1/qf/check_update')
  // Off macOS the machine is described as win and x64, whatever processor it has.
  const body = { current_version: '1.0.0', platform: 'win', arch: 'x64', app_name: 'App' }
  expect(JSON.parse(seen[0]!.body)).toEqual(body)
  expect(vi.mocked(reportBusiness).mock.lastCall![0].auth_fallback).toBe(fallback)
})

// Both replies have status 200 but hold no JSON object, so the status alone must not count as
// success.
it.each(['', '<html>Sign in to the hotel’s network</html>'])(
  'takes the reply "%s" for no answer of the backend',
  async (reply) => {
    await startBackend(reply)
    expect(await checkUpdate({ token: 'good' })).toEqual({
      success: false,
      error: '请求失败 (200)',
    })
  },
)
