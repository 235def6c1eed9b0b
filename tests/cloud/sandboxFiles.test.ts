/*
 * Requests sandbox-file addresses and checks the responses, with the files themselves written into
 * a real session of the started workplace. Two kinds of address matter: media and html addresses
 * name the session in their query, while a page host carries it in hexadecimal. The setup signs
 * in, points the services at the workplace and opens the one session that the tests share. Because
 * files and fetched pictures can outlast a test, the tests use different file names or versions.
 */
import { copyFileSync, mkdirSync } from 'node:fs'
import path from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startWorkplace } from '../../services/testing/workplace'
import { setAuthEntry } from '../../src/main/services/auth/authStore'
import { setSandboxRequestConfig } from '../../src/main/services/backend/requestClient'
import { getAppConfig } from '../../src/main/services/config/appConfig'
import { answerSandboxFile } from '../../src/main/services/fileSchemes/answerSandboxFile'
import { configureOutboundGuard } from '../../src/main/services/http/outboundGuard'
import { promptAttachmentService } from '../../src/main/services/promptAttachments/promptAttachmentService'
import {
  disposeSandboxService,
  sandboxService,
  setSandboxAuthConfig,
} from '../../src/main/app/sandboxService'
import { setVamboServiceConfig } from '../../src/main/services/storage/config'
import { installShell } from '../../src/shell'
import { createFakeShell } from '../../src/shell/fake'
import { chatSession } from '../support/chatSession'

const workplace = await startWorkplace()
const { shell } = createFakeShell()
const TASK = 'Task 1/ä'
/**
 * A space, a slash and an umlaut can't stand in a host name, so the UTF-8 bytes are written in
 * hex: "Task" becomes 5461736b, the space 20 and the slash 2f.
 */
const PAGE_HOST = `cloud-${Buffer.from(TASK).toString('hex')}`
let token: string

beforeAll(async () => {
  token = await workplace.signIn()
  const apiUrl = `${workplace.origin()}/zobrin`
  // Both folders have to exist first, as copyFileSync doesn't create the folder it copies into.
  mkdirSync(shell.paths.userData, { recursive: true })
  mkdirSync(shell.paths.app, { recursive: true })
  copyFileSync('config.json', path.join(shell.paths.app, 'config.json'))
  installShell(shell)
  Object.assign(getAppConfig(), { apiUrl, storageUrl: `${workplace.origin()}/storage` })
  setAuthEntry('qf_authData', { token, userInfo: { userId: 'u1' } })
  setSandboxAuthConfig({ getToken: async () => token, getEnterpriseId: async () => '' })
  setSandboxRequestConfig({ apiUrl, getToken: async () => token })
  setVamboServiceConfig({ apiUrl, storageUrl: `${workplace.origin()}/storage/` })
  configureOutboundGuard({ allowPrivateNetwork: true })
  // Comes last, since opening the session needs the addresses and tokens set above. The write
  // helper then relies on this session.
  await sandboxService.initSession(chatSession(TASK))
})
// A fault that a test didn't use up would otherwise hit the next one.
beforeEach(() => workplace.faults().reset())
afterAll(disposeSandboxService)

const write = (file: string, content: string) => sandboxService.writeFile(file, content, TASK)
const ask = (address: string, init?: RequestInit) =>
  answerSandboxFile(new Request(`sandbox-file://${address}`, init))
/**
 * URLSearchParams escapes the space, slash and umlaut of the task name. Without a version, v is
 * sent empty.
 */
const media = (file: string, version = '') =>
  `media/file?${new URLSearchParams({ p: file, session: TASK, v: version })}`

test('a web page gets an origin of its own, where all that lies beside it loads', async () => {
  await write('my site/index.html', '<link rel="stylesheet" href="a.css">')
  await write('my site/a.css', 'p {}')
  // The redirect moves the session from the query into the host. A relative link drops the query
  // but keeps the host, so only this form lets a.css find its session.
  const moved = await ask(`html/my%20site/index.html?session=${encodeURIComponent(TASK)}`)
  const location = moved.headers.get('location')!
  expect([moved.status, location]).toEqual([
    302,
    `sandbox-file://${PAGE_HOST}/my%20site/index.html`,
  ])
  const page = await answerSandboxFile(new Request(location))
  expect(await page.text()).toContain('stylesheet')
  expect(page.headers.get('content-security-policy')).toMatch(/connect-src 'self' https:;/)
  // Resolved as a browser does it: index.html is replaced by a.css, while the host and the folder
  // my%20site stay.
  const style = await answerSandboxFile(new Request(new URL('a.css', location)))
  expect([style.headers.get('content-type'), await style.text()]).toEqual([
    'text/css; charset=utf-8',
    'p {}',
  ])
  // The same address is read before and after a change. A page address carries no version, so the
  // second read must not return the first content.
  await write('my site/a.svg', 'first')
  await answerSandboxFile(new Request(new URL('a.svg', location)))
  await write('my site/a.svg', 'second')
  const picture = await answerSandboxFile(new Request(new URL('a.svg', location)))
  expect(await picture.text()).toBe('second')
})

test('a picture whose signature has run out is shown in a web page all the same', async () => {
  workplace.faults().set({ expiredAddresses: 1 })
  const base64 = Buffer.from('GIF89a').toString('base64')
  const upload = { name: 'a.jpg', base64, authToken: token }
  const { url } = await promptAttachmentService.uploadToVambo(upload)
  // Proves that the address really is refused when fetched directly, so the picture in the page
  // below must have been obtained another way.
  expect((await fetch(url)).status).toBe(403)
  const html = (src: string) => `<img src="${src}"><img src="relative.png">`
  // The page holds the address as HTML writes it, with &amp;, and it still has to be recognised.
  // The result says image/gif although the upload was named a.jpg, and relative.png stays
  // untouched.
  await write('a.html', html(url.replace('&', '&amp;')))
  expect(await (await ask(`${PAGE_HOST}/a.html`)).text()).toBe(
    html(`data:image/gif;base64,${base64}`),
  )
})

test('a picture is fetched once for each version, a film by the parts that are asked for', async () => {
  await write('a.png', 'picture')
  await write('a.mp4', '0123456789')
  // The spy lets calls through and only counts them. It is set after the writes so that their
  // requests aren't counted.
  const fetched = vi.spyOn(globalThis, 'fetch')
  // Two simultaneous requests for version 1 share one fetch, and a third is served without
  // another. Version 2 raises the count to 2.
  const both = await Promise.all([ask(media('a.png', '1')), ask(media('a.png', '1'))])
  expect(await Promise.all(both.map((one) => one.text()))).toEqual(['picture', 'picture'])
  await ask(media('a.png', '1'))
  expect(fetched).toHaveBeenCalledTimes(1)
  await ask(media('a.png', '2'))
  expect(fetched).toHaveBeenCalledTimes(2)
  // Both ends of a range are included, so bytes 2 to 4 of the ten are the three characters 234.
  const part = await ask(media('a.mp4'), { headers: { range: 'bytes=2-4' } })
  expect([part.status, part.headers.get('content-range'), await part.text()]).toEqual([
    206,
    'bytes 2-4/10',
    '234',
  ])
  // HEAD reports the full length of 10 but carries no body.
  const head = await ask(media('a.mp4'), { method: 'HEAD' })
  expect([head.headers.get('content-length'), await head.text()]).toEqual(['10', ''])
})

// Addresses that can't be read give 400, such as the cut-off escape %E0%A4%A or the three hex
// digits of cloud-abc. A readable host that isn't admitted gives 403, also when its query names
// another session. An unknown session in a media address is a connection failure, 502.
test.each([
  ['media/file?p=&session=x', 400, 'Bad Request'],
  ['html/%E0%A4%A?session=x', 400, 'Bad Request'],
  ['media/file?p=a.png&session=unknown', 502, '沙箱连接不可用'],
  [media('none.png'), 404, 'Not Found'],
  [media('none.txt'), 404, 'Not Found'],
  ['cloud-abc/a.css', 400, 'Bad Request'],
  ['cloud-ff/a.css', 403, 'Forbidden'],
  [`${PAGE_HOST}/a.css?session=other`, 403, 'Forbidden'],
  [`${PAGE_HOST.replace('cloud', 'local')}/a.css`, 403, 'Forbidden'],
])('%s is answered with %i', async (address, status, text) => {
  const answer = await ask(address)
  expect([answer.status, await answer.text()]).toEqual([status, text])
})

// The version 'failing' is used by no other test, so a.png can't be answered from a picture
// fetched earlier and the single 503 is really met.
test.each(['a.png', 'a.pdf'])('a failure of the sandbox reaches who asked for %s', async (file) => {
  workplace.faults().set({ fileStatus: { status: 503, times: 1 } })
  const answer = await ask(media(file, 'failing'))
  expect([answer.status, await answer.text()]).toEqual([503, 'Upstream Error'])
})
