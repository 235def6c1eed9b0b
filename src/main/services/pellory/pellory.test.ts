import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

const MCP_FILE = '.spindrel/mcp.json'
const AUTH_FILE = 'data/pellory-auth.json'
const EARLIER = JSON.stringify({ clientId: 'c', accessToken: 'earlier', tokenType: 'Bearer' })

let server: Server
/** What the knowledge base says to a code. */
let tokenReply: { status: number; body: object }

beforeEach(async () => {
  tokenReply = { status: 200, body: { access_token: 'new', expires_in: 3600 } }
  server = createServer((request, response) => {
    const { status, body } = request.url!.endsWith('/token')
      ? tokenReply
      : { status: 200, body: { client_id: 'c2' } }
    request
      .resume()
      .on('end', () =>
        response
          .writeHead(status, { 'content-type': 'application/json' })
          .end(JSON.stringify(body)),
      )
  })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
})
afterEach(() => void server.close())

async function start(files: Record<string, string>, home?: string) {
  const own = await startInFreshHome(files, home)
  const { setPelloryServiceConfig } = await import('./config')
  const { pelloryService, restorePelloryOnStartup } = await import('./pelloryService')
  const { port } = server.address() as AddressInfo
  const pelloryUrl = `http://127.0.0.1:${port}`
  setPelloryServiceConfig({ pelloryUrl, getMainWindow: () => undefined })
  restorePelloryOnStartup()
  const read = (name: string) => JSON.parse(readFileSync(own.at(name), 'utf8'))

  /** The user allows it; the browser brings the answer back. */
  async function connect(query: (state: string) => object = (state) => ({ code: 'x', state })) {
    const result = pelloryService.connect()
    const asked = () => fakeUrls(own.fake.calls).at(-1)
    const { searchParams } = new URL((await vi.waitUntil(asked)) as string)
    const answer = new URLSearchParams({ ...query(searchParams.get('state')!) })
    const page = await fetch(`${searchParams.get('redirect_uri')}?${answer}`)
    return { result: await result, page: await page.text() }
  }
  return { ...own, service: pelloryService, read, connect }
}

const fakeUrls = (calls: Array<[string, ...unknown[]]>) =>
  calls.filter(([name]) => name === 'openExternal').map(([, url]) => url)

it('browser and program tell the same of a code that is refused, and the earlier access stays', async () => {
  tokenReply = { status: 400, body: { error: 'invalid_grant' } }
  const { connect, read } = await start({ [AUTH_FILE]: EARLIER })
  const { result, page } = await connect()
  expect(result).toEqual({ success: false, error: '换取 token 失败: HTTP 400' })
  expect(page).toContain('换取 token 失败: HTTP 400')
  expect(read(AUTH_FILE).accessToken).toBe('earlier')
  expect(read(MCP_FILE).mcpServers.pellory.headers).toEqual({ Authorization: 'Bearer earlier' })
})

it('takes no answer that somebody else made up', async () => {
  const { connect, service } = await start({})
  const { result, page } = await connect(() => ({ code: 'x', state: 'guessed' }))
  expect(result).toEqual({ success: false, error: '授权回调缺少 code 或 state 不匹配' })
  expect(page).toContain('授权回调参数异常')
  expect(await service.getStatus()).toEqual({ connected: false })
})

it('says so when the access can not be kept', async () => {
  const { connect, at } = await start({})
  mkdirSync(at(`${AUTH_FILE}/inner`), { recursive: true })
  const { result, page } = await connect()
  expect(result.success).toBe(false)
  expect(page).toContain('授权失败')
  expect(existsSync(at(MCP_FILE))).toBe(false)
})

it('leaves a file alone that it can not read, says so, and writes the entry at the next start', async () => {
  const { connect, service, at, read, home } = await start({ [MCP_FILE]: '{"mcpServers": {' })
  expect((await connect()).result).toMatchObject({ success: false })
  expect(await service.setEnabled({ enabled: true })).toMatchObject({ success: false })
  expect(readFileSync(at(MCP_FILE), 'utf8')).toBe('{"mcpServers": {')

  rmSync(at(MCP_FILE))
  await start({}, home)
  expect(read(MCP_FILE).mcpServers.pellory.headers).toEqual({ Authorization: 'Bearer new' })
})

it('a disconnection holds at once, and is finished when its entry can be read again', async () => {
  const { service, read, write, home, at } = await start({ [AUTH_FILE]: EARLIER })
  const whole = JSON.stringify(read(MCP_FILE))
  write(MCP_FILE, '{')
  expect(await service.disconnect()).toEqual({ success: true })
  expect(await service.getStatus()).toEqual({ connected: false })
  // It would be written with a token that is good for nothing.
  expect(await service.setEnabled({ enabled: true })).toMatchObject({ success: false })
  write(MCP_FILE, whole)
  await start({}, home)
  expect(read(MCP_FILE).mcpServers).toEqual({})
  expect(existsSync(at(AUTH_FILE))).toBe(false)
})

it('lets nobody into the knowledge base of the account before, nor connects it for the next one', async () => {
  const { service, read, fake } = await start({ [AUTH_FILE]: EARLIER })
  const { announceAccountLeft } = await import('../auth/accountLeft')
  const connecting = service.connect()
  await vi.waitUntil(() => fakeUrls(fake.calls).length > 0)
  announceAccountLeft()
  expect(await connecting).toEqual({ success: false, error: '账号已退出，请重新发起授权' })
  expect(await service.getStatus()).toEqual({ connected: false })
  expect(read(MCP_FILE).mcpServers).toEqual({})
})
