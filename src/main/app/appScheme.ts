import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { getShell } from '../../shell'
import { hostLog } from '../services/log/hostLog'

export const APP_SCHEME = 'app'

const MIME_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.ttf': 'font/ttf',
  '.map': 'application/json; charset=utf-8',
}

export const contentTypeFor = (file: string) =>
  MIME_TYPES[path.extname(file).toLowerCase()] ?? 'application/octet-stream'

/** The folder itself and what lies below it. */
export function resolveWithinRoot(root: string, relative: string): string | undefined {
  const base = path.resolve(root)
  const target = path.resolve(base, relative)
  const prefix = base.endsWith(path.sep) ? base : base + path.sep
  return target === base || target.startsWith(prefix) ? target : undefined
}

export interface AppRoots {
  'canvas-asset': string
  experts: string
  pdfjs: string
}

/** "/experts/icons/a.png" as a file of that root. */
export function resolveAppPath(requestPath: string, roots: AppRoots): string | undefined {
  let decoded: string
  try {
    decoded = decodeURIComponent(requestPath.split('?')[0]!.split('#')[0]!)
  } catch {
    return undefined
  }
  const [, name = '', relative = ''] = /^\/([^/]+)\/?(.*)$/s.exec(decoded) ?? []
  const root = Object.hasOwn(roots, name) ? roots[name as keyof AppRoots] : ''
  return root && relative ? resolveWithinRoot(root, relative) : undefined
}

const notFound = () => new Response('Not Found', { status: 404 })

/** Serves a few folders to the page, read-only. */
export function registerAppProtocol(
  roots: AppRoots,
  resolveChatArtifact: (requestPath: string) => string | undefined,
): void {
  getShell().schemes.handle(APP_SCHEME, async ({ url }) => {
    const { hostname, pathname } = new URL(url)
    const requestPath = `/${hostname}${pathname}`
    const file =
      hostname === 'chat-artifact'
        ? resolveChatArtifact(requestPath)
        : resolveAppPath(requestPath, roots)
    if (!file) {
      hostLog.error(`[app-protocol] 拒绝或无法解析: ${url}`)
      return notFound()
    }
    try {
      return new Response(await readFile(file), {
        headers: { 'content-type': contentTypeFor(file) },
      })
    } catch (error) {
      hostLog.error(`[app-protocol] 读取失败 ${file}: ${(error as Error).message}`)
      return notFound()
    }
  })
}
