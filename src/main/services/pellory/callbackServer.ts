import { createServer } from 'node:http'
import type { Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { hostLog } from '../log/hostLog'
import { failurePage, successPage } from './browserPages'

/** What the user's answer in the browser means to the connection that waits for it. */
export interface CallbackOwner {
  state: string
  isWaiting(): boolean
  /** Rejects with the reason when nothing came of the code. */
  accept(code: string): Promise<unknown>
  fail(error: Error): void
}

async function answer(query: URLSearchParams, owner: CallbackOwner): Promise<string> {
  const [code, error, details] = ['code', 'error', 'error_description'].map((key) => query.get(key))
  if (error) {
    const text = `授权被拒绝: ${error}${details ? ` (${details})` : ''}`
    if (owner.isWaiting()) owner.fail(new Error(text))
    return failurePage(text)
  }
  if (!owner.isWaiting()) return failurePage('未找到等待中的授权流程，请重新发起')
  if (!code || query.get('state') !== owner.state) {
    owner.fail(new Error('授权回调缺少 code 或 state 不匹配'))
    return failurePage('授权回调参数异常，请重新发起')
  }
  return owner.accept(code).then(successPage, ({ message }: Error) => failurePage(message))
}

/** Takes the browser's way back, on this machine alone. */
export async function startOAuthCallbackServer(
  owner: CallbackOwner,
): Promise<{ server: Server; redirectUri: string }> {
  const server = createServer((request, response) => {
    const [path = '', query] = (request.url ?? '').split('?')
    if (!path.startsWith('/callback')) return void response.writeHead(404).end('Not Found')
    void answer(new URLSearchParams(query), owner).then((html) =>
      response
        .writeHead(200, { 'content-type': 'text/html; charset=utf-8', connection: 'close' })
        .end(html),
    )
  })
  await new Promise<void>((resolve, reject) => {
    server.once('error', (error) => {
      hostLog.error('[Pellory] 回调服务器启动失败:', error.message)
      reject(error)
    })
    server.listen(0, '127.0.0.1', resolve)
  })
  const address = server.address() as AddressInfo | null
  if (!address?.port) {
    server.close()
    throw new Error('无法获取回调服务器端口')
  }
  const redirectUri = `http://127.0.0.1:${address.port}/callback`
  hostLog.info('[Pellory] OAuth 回调服务器已启动:', redirectUri)
  return { server, redirectUri }
}

/** Pages that are on their way still arrive. */
export function closePelloryCallbackServer(server: Server): void {
  server.close(() => hostLog.info('[Pellory] OAuth 回调服务器已关闭'))
}
