import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { contentTypeOf } from '../../shared/mediaTypes'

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

/** Lets a page's security policy name what only the layer knows of. */
type Widen = (html: string) => string

export interface PageFile {
  type: string
  content: Buffer<ArrayBuffer>
}

export async function readPageFile(
  appRoot: string,
  pathname: string,
  widen: Widen,
): Promise<PageFile | undefined> {
  const file = pageFile(appRoot, pathname)
  if (!file) return undefined
  const content = await readFile(file).catch(() => undefined)
  if (!content) return undefined
  const extension = path.extname(file)
  return {
    type: contentTypeOf(extension),
    content: extension === '.html' ? Buffer.from(widen(content.toString('utf8'))) : content,
  }
}

/** What a development server answers, under the address that the built page has. */
export async function fetchFromPageServer(
  origin: string,
  { pathname, search }: URL,
  asked: Headers,
  widen: Widen,
): Promise<Response> {
  const headers = { accept: asked.get('accept') ?? '*/*' }
  const answer = await fetch(origin + pathname + search, { headers })
  const type = answer.headers.get('content-type') ?? ''
  const body = type.startsWith('text/html') ? widen(await answer.text()) : answer.body
  return new Response(body, { status: answer.status, headers: { 'content-type': type } })
}
