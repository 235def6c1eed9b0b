import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { contentTypeOf } from '../../shared/mediaTypes'
import { getShell } from '../../shell'
import { decodePath } from '../services/fileSchemes/answers'
import { hostLog } from '../services/log/hostLog'
import { isInsideRoot } from '../services/system/insideRoot'

export const APP_SCHEME = 'app'

function resolveWithinRoot(root: string, relative: string): string | undefined {
  const target = path.resolve(root, relative)
  return isInsideRoot(root, target) ? target : undefined
}

interface AppRoots {
  'canvas-asset': string
  experts: string
  pdfjs: string
}

/** "/experts/icons/a.png" as a file of that root. */
function resolveAppPath(requestPath: string, roots: AppRoots): string | undefined {
  const [, name = '', relative = ''] = /^([^/]+)\/?(.*)$/s.exec(decodePath(requestPath) ?? '') ?? []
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
        headers: { 'content-type': contentTypeOf(path.extname(file)) },
      })
    } catch (error) {
      hostLog.error(`[app-protocol] 读取失败 ${file}: ${(error as Error).message}`)
      return notFound()
    }
  })
}
