import { messageOf } from '../../../../shared/messageOf'
import { codedError } from '../codedError'
import type { ZuvStartupInfo } from '../host/startupLine'

const HANDSHAKE_TIMEOUT_MS = 10_000
const AUTH_COOKIE_PATTERN = /^(zuv-auth-[A-Za-z0-9_-]+)=([^;]+)/

export interface Handshake {
  /** Name and value. */
  cookie: string
  via: 'connect' | 'fallback'
}

async function requestHandshake(url: string): Promise<Response> {
  try {
    const signal = AbortSignal.timeout(HANDSHAKE_TIMEOUT_MS)
    const response = await fetch(url, { redirect: 'manual', signal })
    void response.body?.cancel().catch(() => {})
    return response
  } catch (error) {
    throw codedError('AUTH_UNREACHABLE', `zuv host 握手请求失败：${messageOf(error)}`, error)
  }
}

function extractAuthCookie({ headers }: Response): string {
  for (const cookie of headers.getSetCookie()) {
    const [, name, value] = AUTH_COOKIE_PATTERN.exec(cookie.trim()) ?? []
    if (name && value) return `${name}=${value.trim()}`
  }
  return ''
}

function refuseUnauthorized({ status }: Response, suffix = ''): void {
  if (status === 401)
    throw codedError('AUTH_REQUIRED', `zuv host 拒绝握手：token 无效或已过期（401${suffix}）`)
  if (status === 403)
    throw codedError('AUTH_FORBIDDEN', `zuv host 拒绝握手：token 无权访问（403${suffix}）`)
}

/** Turns a runtime's token into the cookie that opens everything else. */
export async function performHandshake({
  origin,
  token,
}: Pick<ZuvStartupInfo, 'origin' | 'token'>): Promise<Handshake> {
  const query = `token=${encodeURIComponent(token)}`
  const door = await requestHandshake(`${origin}/connect?${query}&interactions=answer`)
  refuseUnauthorized(door)
  if (door.status === 302 || door.status === 303) {
    const cookie = extractAuthCookie(door)
    if (!cookie) throw codedError('AUTH_NO_COOKIE', 'zuv host 握手成功但未下发 zuv-auth Cookie')
    return { cookie, via: 'connect' }
  }
  const root = await requestHandshake(`${origin}/?${query}`)
  refuseUnauthorized(root, '，回退路径')
  const cookie = extractAuthCookie(root)
  const statuses = `/connect=${door.status}，/?token=${root.status}`
  if (!cookie) throw codedError('AUTH_NO_COOKIE', `zuv host 握手未获取到 Cookie（${statuses}）`)
  return { cookie, via: 'fallback' }
}
