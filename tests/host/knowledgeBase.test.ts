/*
 * These tests take a connection to a knowledge service through its life: consent in the browser,
 * the entry in the agents' configuration file, switching off and on, and disconnecting. A script
 * standing in for the system's browser notes each address it is given, and the test plays the user
 * by fetching that address and posting an answer. The tests run in order and share state: the
 * connection made in the third is the one that the fourth switches off and the last removes.
 * Through all of it, foreign settings in the same file must stay as they were.
 */
import { existsSync, mkdirSync, mkdtempSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { launchProgram } from '../support/launchProgram'
import { useProgram } from '../support/useProgram'

const folder = mkdtempSync(path.join(os.tmpdir(), 'browser-'))
/** What the program shows in the system's browser. */
const shown = path.join(folder, 'shown')
// The program opens addresses by running xdg-open. This one appends its first argument as a line
// to the file, and it must be executable to be found and run.
writeFileSync(path.join(folder, 'xdg-open'), `#!/bin/sh\necho "$1" >> '${shown}'\n`, {
  mode: 0o755,
})

/**
 * The folder comes first, so that its xdg-open is found before one that the system may have.
 */
const env = { PATH: `${folder}${path.delimiter}${process.env.PATH}` }
const own = useProgram({ signedIn: false, env })

/**
 * Settings that do not belong to the connection. They are compared after each change to show that
 * the program touches just its own entry.
 */
const OTHERS = { theme: 'dark', mcpServers: { notes: { command: 'notes', args: ['--all'] } } }
const mcpFile = () => path.join(own.workplace.home, '.spindrel', 'mcp.json')
/**
 * Worked out at each call, since the restart below replaces own.program.
 */
const authFile = () => path.join(own.program.userData, 'pellory-auth.json')
const readMcp = () => JSON.parse(readFileSync(mcpFile(), 'utf8'))

const connect = (request: { companyFrom?: string; timeoutMs?: number } = {}) =>
  own.program.page.evaluate((given) => window.api.pelloryConnect(given), request)
const status = () => own.program.page.evaluate(() => window.api.pelloryGetStatus())
const setEnabled = (enabled: boolean) =>
  own.program.page.evaluate((given) => window.api.pellorySetEnabled(given), enabled)
const disconnect = () => own.program.page.evaluate(() => window.api.pelloryDisconnect())

/**
 * Nothing is shown before the file exists. The last line ends in a newline, which would give an
 * empty address if it were not filtered out.
 */
const addresses = () =>
  existsSync(shown) ? readFileSync(shown, 'utf8').split('\n').filter(Boolean) : []

/** The consent page's address, once it is open; `index` counts from the start of the test. */
async function consentAddress(index = 0): Promise<string> {
  // Waits for an exact number: index 1 needs two addresses, so a page opened once too often fails
  // the test.
  await expect.poll(addresses).toHaveLength(index + 1)
  return addresses()[index]!
}

/** Presses a button of the consent page and reads where the browser ends up. */
async function decide(address: string, answer: 'allow' | 'refuse'): Promise<string> {
  expect(await (await fetch(address)).text()).toContain('Corvale-Pellory')
  const headers = { origin: own.workplace.services.origin }
  // Fetch follows redirects, so the text returned is that of the last page. If the program no
  // longer listens for the answer, the fetch itself rejects.
  const reply = await fetch(address, {
    method: 'POST',
    headers,
    body: new URLSearchParams({ answer }),
  })
  return reply.text()
}

async function connectWithConsent(companyFrom?: string) {
  // Not awaited here, because the call settles only after the consent that is given next.
  const connected = connect({ companyFrom })
  const page = await decide(await consentAddress(), 'allow')
  expect(page).toContain('VantorPellory授权成功')
  return connected
}

beforeAll(() => {
  mkdirSync(path.dirname(mcpFile()), { recursive: true })
  // Readable by others on purpose: a later test expects the mode to be 0600, which then must be
  // the program's doing.
  writeFileSync(mcpFile(), JSON.stringify(OTHERS), { mode: 0o644 })
})
// Emptied before each test, so that the index of an address starts at 0 again.
beforeEach(() => writeFileSync(shown, ''))

test('who refuses, or takes too long, is not connected', async () => {
  const refused = connect()
  expect(await decide(await consentAddress(), 'refuse')).toContain('授权被拒绝: access_denied')
  expect(await refused).toEqual({ success: false, error: '授权被拒绝: access_denied' })

  // The page is still opened within the 50 ms, as the second address below shows, but nobody
  // answers it.
  expect(await connect({ timeoutMs: 50 })).toEqual({
    success: false,
    error: '授权超时，请重新发起',
  })
  // Consent that comes after the timeout finds nobody listening and changes nothing.
  await expect(decide(await consentAddress(1), 'allow')).rejects.toThrow('fetch failed')
  expect(await status()).toEqual({ connected: false })
  expect(readMcp()).toEqual(OTHERS)
})

test('a second attempt takes the place of the first', async () => {
  const first = connect()
  const firstAddress = await consentAddress()
  const second = connect()
  // The first call settles as soon as the second begins, without an answer on its page.
  expect(await first).toEqual({ success: false, error: '用户重新发起了授权' })
  await expect(decide(firstAddress, 'allow')).rejects.toThrow('fetch failed')
  await decide(await consentAddress(1), 'allow')
  expect(await second).toMatchObject({ success: true, connected: true, enabled: true })
})

test('what stands in the file of the agents opens the courses to them', async () => {
  // The space and the ampersand have to be encoded in the address, as a%20b%26c; a bare ampersand
  // would begin another parameter.
  expect(await connectWithConsent('a b&c')).toMatchObject({ success: true, companyFrom: 'a b&c' })
  const { pellory, ...others } = readMcp().mcpServers
  expect({ ...OTHERS, mcpServers: others }).toEqual(OTHERS)
  expect(pellory.url).toMatch(/\/mcp\?company_from=a%20b%26c$/)
  // The mask drops the bits for the file type and leaves the permissions: read and write for the
  // owner, nothing for others.
  for (const file of [mcpFile(), authFile()]) expect(statSync(file).mode & 0o777).toBe(0o600)

  // Calls the server as an agent would, with the address and headers exactly as they stand in the
  // file.
  const ask = async (method: string, params = {}) => {
    const headers = { ...pellory.headers, 'content-type': 'application/json' }
    const body = JSON.stringify({ jsonrpc: '2.0', id: 1, method, params })
    return (await (await fetch(pellory.url, { method: 'POST', headers, body })).json()).result
  }
  await ask('initialize')
  const [{ name }] = (await ask('tools/list')).tools
  const found = await ask('tools/call', { name, arguments: { query: '对比度 正文' } })
  expect(found.content[0].text).toContain('正文至少要 4.5')
})

test('a switched-off connection stays off after a restart, and comes back without consent', async () => {
  expect(await setEnabled(false)).toEqual({ success: true, enabled: false })
  // Switching off takes the entry out of the file, while the program goes on counting itself as
  // connected.
  expect(readMcp()).toEqual(OTHERS)
  await own.program.quit()
  // The workplace stays the same, so what was saved is found again. The result is stored in own,
  // as the helpers reach the page through it.
  own.program = await launchProgram(own.workplace, { env })
  expect(await status()).toMatchObject({ connected: true, enabled: false })
  expect(readMcp()).toEqual(OTHERS)

  expect(await setEnabled(true)).toEqual({ success: true, enabled: true })
  expect(Object.keys(readMcp().mcpServers)).toEqual(['notes', 'pellory'])
})

test('disconnecting needs no server', async () => {
  // The services do not come back after this, so a test that needs them can't follow.
  await own.workplace.services.close()
  expect(await disconnect()).toEqual({ success: true })
  expect(await status()).toEqual({ connected: false })
  expect(readMcp()).toEqual(OTHERS)
  expect(existsSync(authFile())).toBe(false)
})
