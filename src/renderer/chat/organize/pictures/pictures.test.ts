// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { useUserStore } from '../../../account/useUserStore'
import type { CanvasPlan } from '../plan/canvasPlan'
import type { ChatTurn } from '../../../conversation/chatTurn'
import { collectConversationImageUrls } from './conversationPictures'
import {
  needsVamboUpload,
  resolveSandboxImageUrls,
  uploadSandboxImageToVambo,
} from './uploadWorkspacePictures'

// The turn holds an address in each place that is searched, plus some that must be dropped: a data
// address, a bare file name and a picture in a thinking block. One address stands twice, as an
// attachment and in the answer.
test('the pictures of a conversation are found wherever they stand', () => {
  const turn = {
    userMessage: {
      content: 'See\n@https://x.test/named.png\n@file.png',
      images: [{ url: 'https://x.test/sent.png' }, { url: 'data:image/png,' }],
    },
    sourceImages: ['HTTPS://x.test/source.png'],
    blocks: [
      { type: 'thinking', content: '![](https://x.test/thought.png)' },
      { type: 'text', content: '![a](https://x.test/1.png "b") ![](https://x.test/sent.png)' },
    ],
  } as unknown as ChatTurn
  // The order is that of the search: attachments, source images, the message's text, then text
  // blocks. A duplicate keeps its first place, so `sent.png` leads, and the upper-case scheme is
  // matched but not rewritten.
  expect(collectConversationImageUrls([turn])).toEqual([
    'https://x.test/sent.png',
    'HTTPS://x.test/source.png',
    'https://x.test/named.png',
    'https://x.test/1.png',
  ])
})

test('only files of the workspace are uploaded', () => {
  // Rooted paths count without an extension, as `/tmp/a` shows. The relative `images/a.webp?v=2`
  // passes only through `isWorkspaceImagePath`, since the pattern for roots and drives doesn't
  // match it.
  const files = ['/workspace/out/a', '/tmp/a', 'images/a.webp?v=2', 'C:\\a.png', 'file:///C:/a.png']
  const others = [
    '',
    'images/readme.txt',
    'mailto:a.png',
    '//x.test/a.png',
    'data:image/png,',
    'http://x/a.png',
  ]
  expect([...files, ...others].filter(needsVamboUpload)).toEqual(files)
})

test('each file is uploaded once, and one that fails holds up no other', async () => {
  // The plan holds these same objects, so the addresses written into it can be read from `images`
  // afterwards.
  const images = ['a.png', 'b.png', 'a.png', 'https://x.test/c.png'].map((url) => ({ url }))
  const plan = { modules: [{ images }] } as unknown as CanvasPlan
  const upload = vi.fn(async (path: string) => {
    if (path === 'b.png') throw new Error('gone')
    return `https://stored/${path}`
  })
  await resolveSandboxImageUrls(plan, 'task', upload)
  expect(images.map(({ url }) => url)).toEqual([
    'https://stored/a.png',
    'b.png',
    'https://stored/a.png',
    'https://x.test/c.png',
  ])
  // Four pictures make two calls: the repeated `a.png` is one entry of the set, and the web
  // address is filtered out before.
  expect(upload).toHaveBeenCalledTimes(2)
})

// Content beats the name: PNG bytes called `.gif` end as `png`. Unknown bytes keep an extension
// that the storage takes, such as `jpeg`, and otherwise get `png`. The bytes go out unchanged in
// all three rows.
test.each([
  ['file:///C:/my%20chair.gif', '\x89PNG\r\n\x1a\n', 'C:/my chair.gif', 'png'],
  ['/workspace/a.jpeg', 'unknown', '/workspace/a.jpeg', 'jpeg'],
  ['a.tiff', 'unknown', 'a.tiff', 'png'],
])('%s is stored under the name of what it is', async (address, bytes, path, extension) => {
  const readFileBinary = vi.fn(async () => ({ base64: btoa(bytes) }))
  const uploadAttachmentToVambo = vi.fn(async () => ({ success: true, url: 'https://stored' }))
  useUserStore().setUser({}, 'token')
  Object.assign(window, { api: { sandbox: { readFileBinary }, uploadAttachmentToVambo } })
  expect(await uploadSandboxImageToVambo(address, 'task')).toBe('https://stored')
  expect(readFileBinary).toHaveBeenCalledWith(path, 'task')
  // The random part may be shorter than six characters, because a random number can have few
  // digits in base 36.
  expect(uploadAttachmentToVambo).toHaveBeenCalledWith({
    name: expect.stringMatching(new RegExp(`^canvas-ai-\\d+-\\w{1,6}\\.${extension}$`)),
    base64: btoa(bytes),
    authToken: 'token',
  })
})
