import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { widenPolicy } from './addresses'
import { contentTypeOf } from './contentTypes'

/** Folders of the application that a page may load from; the rest is the host's. */
const SERVED = ['out', 'dist']

export function isServed(relative: string): boolean {
  const normal = path.posix.normalize(relative).replace(/^\/+/, '')
  return SERVED.some((folder) => normal.startsWith(`${folder}/`)) && !normal.includes('/.')
}

export async function servePageFile(
  appRoot: string,
  pathname: string,
  schemes: string[],
): Promise<Response> {
  const relative = decodeURIComponent(pathname)
  if (!isServed(relative)) return new Response('Not Found', { status: 404 })
  const extension = path.extname(relative)
  try {
    const file = await readFile(path.join(appRoot, relative))
    const body = extension === '.html' ? widenPolicy(file.toString('utf8'), schemes) : file
    return new Response(body, { headers: { 'content-type': contentTypeOf(extension) } })
  } catch {
    return new Response('Not Found', { status: 404 })
  }
}
