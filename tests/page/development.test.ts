import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { createServer } from 'vite'
import type { ViteDevServer } from 'vite'
import { createLoginDialog } from '../signin/loginDialog'
import { freePort } from '../support/freePort'
import { createWorkplace, launchProgram } from '../support/launchProgram'
import type { Program, Workplace } from '../support/launchProgram'

let pages: ViteDevServer
let place: Workplace
let program: Program

beforeAll(async () => {
  const port = await freePort()
  pages = await createServer({
    logLevel: 'warn',
    server: { port, ws: { host: 'localhost', port } },
  })
  await pages.listen()
  place = await createWorkplace()
})

beforeEach(async () => {
  const QUENLOFT_PAGE_URL = `${pages.resolvedUrls!.local[0]}index.html`
  program = await launchProgram(place, { env: { QUENLOFT_PAGE_URL } })
  // Hundreds of modules come one by one, for which a busy machine needs its time.
  program.page.setDefaultTimeout(100_000)
})

afterEach(() => program?.kill())

afterAll(async () => {
  await place?.dispose()
  await pages?.close()
})

// Once, on a machine with three times the work it can do, the server's page stayed away.
test('the page of a development server signs in, and hears of changes', { retry: 1 }, async () => {
  const dialog = createLoginDialog(program.page, place)
  await dialog.open()
  await program.page.keyboard.type('13800000001')
  await program.page.click('#login-privacy-checkbox')
  await dialog.submit(await dialog.sendCode())
  await program.page.waitForSelector('.home')
  expect(pages.ws.clients.size).toBe(1)
})
