import { mkdtempSync, readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { build } from 'vite'
import { widenPolicy } from '../../src/shell/schemes/widenPolicy'
import { pictureScript } from '../../src/shell/inPage/pageScript'
import { launchBrowser } from './launchBrowser'
import { removeFolder } from './removeFolder'
import { createStagePainter } from './stagePainter'

const ROOT = path.resolve(import.meta.dirname, '../..')
/** As the program adds them to the page's policy. */
const SCHEMES = ['app', 'sandbox-file']
const NO_SITES = { scripts: [], images: [] }
const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.svg': 'image/svg+xml',
}

/** The page as it is built for users, its security policy included, but with another script. */
async function buildStage(script: string, outDir: string): Promise<void> {
  const own = path.relative('src/renderer', script).split(path.sep).join('/')
  await build({
    configFile: path.join(ROOT, 'vite.config.ts'),
    logLevel: 'warn',
    build: { outDir, emptyOutDir: true },
    plugins: [
      {
        name: 'stage',
        transformIndexHtml: {
          order: 'pre',
          handler: (html) => widenPolicy(html.replace('./main.ts', own), SCHEMES, NO_SITES),
        },
      },
    ],
  })
}

function serve(folder: string, paint: (address: string, width?: number) => Promise<string>) {
  // Drawings stand in addresses, longer than those of other servers.
  return createServer({ maxHeaderSize: 4_000_000 }, async (request, response) => {
    const { pathname, search } = new URL(request.url!, 'http://stage')
    if (pathname === '/drawing') {
      response.setHeader('content-type', 'image/svg+xml')
      const [address, width] = search.slice(1).split('&')
      return void response.end(
        await paint(decodeURIComponent(address!), Number(width) || undefined),
      )
    }
    const file = path.join(folder, path.normalize(decodeURI(pathname)))
    try {
      const content = readFileSync(file)
      response.setHeader('content-type', TYPES[path.extname(file)] ?? 'application/octet-stream')
      response.end(content)
    } catch {
      response.writeHead(404).end()
    }
  })
}

/**
 * Shows components alone, in a real browser and under the page's own policy.
 * @param script what to run in place of the application, from the root of the project
 */
export async function openStage(script: string) {
  const folder = mkdtempSync(path.join(tmpdir(), 'crv-stage-'))
  await buildStage(script, folder)
  const browser = await launchBrowser()
  const server = serve(folder, await createStagePainter(browser))
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const page = await browser.newPage()
  await page.evaluateOnNewDocument(pictureScript())
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  await page.goto(`${origin}/index.html`)
  await page.waitForSelector('#app > *')
  return {
    page,
    async close(): Promise<void> {
      await browser.close()
      server.close()
      await removeFolder(folder)
    },
  }
}
