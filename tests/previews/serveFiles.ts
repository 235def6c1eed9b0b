import type { HTTPRequest, Page } from 'puppeteer-core'
import { contentTypeOf } from '../../src/shared/mediaTypes'
import path from 'node:path'
import { readFileSync } from 'node:fs'

export type Files = Record<string, string | Buffer>

const PDF_RESOURCES = path.resolve(import.meta.dirname, '../../node_modules/pdfjs-dist')

/** The workspace file, or the program's own, that an address names. */
function read(url: URL, files: Files): [name: string, content?: string | Buffer] {
  const scheme = /(?:^|\.)(app|sandbox-file)\.localhost$/.exec(url.hostname)?.[1]
  if (url.protocol === 'app:' || scheme === 'app')
    return [url.pathname, readFileSync(path.join(PDF_RESOURCES, url.pathname))]
  const name = url.searchParams.get('p') ?? decodeURIComponent(url.pathname.slice(1))
  return [name, files[name]]
}

/** Answers in the host's place for the files of a task. */
export async function serveFiles(page: Page, files: Files): Promise<void> {
  await page.setRequestInterception(true)
  page.on('request', (request: HTTPRequest) => {
    const url = new URL(request.url())
    if (
      !/^(?:app|sandbox-file):|\.(?:app|sandbox-file)\.localhost/.test(url.protocol + url.hostname)
    )
      return void request.continue()
    const [name, content] = read(url, files)
    const headers = { 'access-control-allow-origin': '*' }
    void request.respond(
      content === undefined
        ? { status: 404, headers, body: 'Not Found' }
        : { status: 200, headers, contentType: contentTypeOf(path.extname(name)), body: content },
    )
  })
}
