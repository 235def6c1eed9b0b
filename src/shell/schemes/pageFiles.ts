import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { contentTypeOf } from '../../shared/contentTypes'
import { widenPolicy } from './widenPolicy'

/** Folders of the application that a page may load from; the rest is the host's. */
const SERVED = ['out', 'dist']

/** The file below the application's root; nothing for what a page must not see. */
export function pageFile(appRoot: string, pathname: string): string | undefined {
  try {
    const file = path.resolve(appRoot, `.${path.sep}${decodeURIComponent(pathname)}`)
    const [folder, ...rest] = path.relative(appRoot, file).split(path.sep)
    const isHidden = rest.some((segment) => segment.startsWith('.'))
    return SERVED.includes(folder!) && rest.length > 0 && !isHidden ? file : undefined
  } catch {
    return undefined
  }
}

export async function servePageFile(
  appRoot: string,
  pathname: string,
  schemes: string[],
  scriptOrigins: string[],
): Promise<Response> {
  const file = pageFile(appRoot, pathname)
  const content = file && (await readFile(file).catch(() => undefined))
  if (!content) return new Response('Not Found', { status: 404 })
  const extension = path.extname(file)
  const body =
    extension === '.html' ? widenPolicy(content.toString('utf8'), schemes, scriptOrigins) : content
  return new Response(body, { headers: { 'content-type': contentTypeOf(extension) } })
}
