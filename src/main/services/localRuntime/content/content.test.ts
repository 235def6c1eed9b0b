/*
 * Sends message blocks through toZuvContent with real files in a temporary folder and a small web
 * server, and checks what the agent would get: a picture inside the message, a receipt for an
 * uploaded file, or a note that says why nothing could be read. The helpers build the input blocks
 * and the expected results, and beforeAll lays out the files that they name. The last test checks
 * alone how a name is drawn from an address.
 */
import { mkdirSync, mkdtempSync, symlinkSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import os from 'node:os'
import path from 'node:path'
import { pathToFileURL } from 'node:url'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { ContentBlock } from '../../../../shared/session'
import { configureOutboundGuard } from '../../http/outboundGuard'
import { attachmentNameOf } from './attachmentName'
import { toZuvContent } from './toZuvContent'

// The real log writes into a folder below the working directory, which a test run should leave as
// it was.
vi.mock('../debugLog', () => ({ debugLog: () => {} }))

const root = mkdtempSync(path.join(os.tmpdir(), 'content-'))
const cwd = path.join(root, 'task')
const canvasAssetsRoot = path.join(root, 'canvas-assets')
/**
 * These eight bytes are the PNG signature, enough to tell the type though no picture follows.
 */
const PNG = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1')
const server = createServer((request, response) => {
  response.writeHead(request.url === '/picture' ? 200 : 404).end(PNG)
})

beforeAll(async () => {
  // The server listens on the loopback address, which counts as a private network.
  configureOutboundGuard({ allowPrivateNetwork: true })
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  for (const [file, content] of [
    ['task/attachments/a b.png', PNG],
    ['task/notes.md', 'text'],
    ['task/scan.bmp', 'BM'],
    ['canvas-assets/7/board.png', PNG],
    ['secret.txt', 'secret'],
  ] as const) {
    mkdirSync(path.dirname(path.join(root, file)), { recursive: true })
    writeFileSync(path.join(root, file), content)
  }
  // The link lies inside the workspace and its target outside, so a check of the link's own path
  // would let it through.
  symlinkSync(path.join(root, 'secret.txt'), path.join(cwd, 'link.txt'))
})
afterAll(() => void server.close())

const upload = async (name: string) => ({ receiptId: `receipt of ${name}` })
const context = { cwd, canvasAssetsRoot, canvasId: 7, forceReceipt: false, upload }
/**
 * Declares JPEG whatever the file holds. As the PNG files are expected back as image/png, the
 * bytes must win over the declared type.
 */
const image = (uri: string): ContentBlock => ({ type: 'image', uri, mimeType: 'image/jpeg' })
const file = (uri: string): ContentBlock => ({ type: 'resource_link', uri, name: '' })
const web = (name: string) => `http://127.0.0.1:${(server.address() as AddressInfo).port}/${name}`
const inline = (name: string) => ({
  type: 'image',
  mediaType: 'image/png',
  data: PNG.toString('base64'),
  name,
})
const receipt = (name: string) => ({ type: 'file', receiptId: `receipt of ${name}` })
const note = (text: string) => ({ type: 'text', text: expect.stringContaining(text) })

test.each<[string, () => ContentBlock, object]>([
  ['a picture by its bytes', () => image('attachments/a b.png'), inline('a b.png')],
  [
    'a file address',
    () => image(String(pathToFileURL(path.join(cwd, 'attachments/a b.png')))),
    inline('a b.png'),
  ],
  ['a preview', () => image('sandbox-file://media/x?p=attachments%2Fa%20b.png'), inline('a b.png')],
  ['a picture of the canvas', () => image('app://canvas-asset/7/board.png'), inline('board.png')],
  ['another canvas', () => image('app://canvas-asset/8/board.png'), note('无法读取')],
  [
    'a way out of the assets',
    () => image('app://canvas-asset/..%2F..%2Fsecret.txt'),
    note('无法读取'),
  ],
  ['a picture of the web', () => image(web('picture')), inline('picture')],
  ['a missing picture of the web', () => image(web('none')), note('HTTP 404')],
  [
    'a picture in the message',
    () => image(`data:image/png;base64,${PNG.toString('base64')}`),
    inline('附件'),
  ],
  ['a picture that only files can be', () => image('scan.bmp'), receipt('scan.bmp')],
  ['a file', () => file('notes.md'), receipt('notes.md')],
  ['a link that leads outside', () => file('link.txt'), note('无法读取')],
  ['a path outside', () => file(path.join(root, 'secret.txt')), note('无法读取')],
  ['a file that is gone', () => file('gone.txt'), note('读取失败')],
])('%s reaches the agent', async (_, block, expected) => {
  expect(await toZuvContent([block()], context)).toEqual([expected])
})

test('a model without pictures gets files, and an empty message is one', async () => {
  const blocks = [image('attachments/a b.png')]
  const content = await toZuvContent(blocks, { ...context, forceReceipt: true })
  expect(content).toEqual([receipt('a b.png')])
  expect(await toZuvContent([], context)).toEqual([{ type: 'text', text: '' }])
})

// Names are decoded just once: "a%2520b.png" becomes "a%20b.png" and not "a b.png". A stray
// percent sign, as in "100%.png", must not throw but stay as it is.
test.each([
  ['https://a.test/x/%E5%9B%BE.png?v=1', '图.png'],
  ['https://a.test/100%.png', '100%.png'],
  ['sandbox-file://media/f?p=a%2F50%25.png', '50%.png'],
  ['sandbox-file://media/f?p=a%2520b.png', 'a%20b.png'],
  ['file:///x/a%2520b.png', 'a%20b.png'],
  ['', '附件'],
])('the address %s names "%s"', (uri, name) => {
  expect(attachmentNameOf({ type: 'image', uri })).toBe(name)
})
