/*
 * Checks how uploaded attachments become prompt blocks, address lines and bubble entries, in cloud
 * and local mode, and how a local save turns a path into a file address or fails with a text for
 * the user.
 */
import { expect, test } from 'vitest'
import { saveLocalPromptAttachment } from './saveLocalPromptAttachment'
import { buildAttachmentSendPayload, buildContentBlocks } from './sendPayload'
import type { UploadedAttachment } from './sendPayload'

/**
 * It has no mimeType, so image/png has to come from the ending of uploadName, whatever its case.
 */
const image: UploadedAttachment = {
  name: 'sketch.svg',
  uploadName: 'sketch.PNG',
  size: 3,
  type: 'image',
  uri: 'https://storage/sketch.png?sign=1',
}
const file: UploadedAttachment = {
  name: 'a b.pdf',
  size: 9,
  type: 'file',
  uri: 'https://storage/a',
}

test('the agent gets attachments first, then the text as it is', () => {
  // The middle attachment has an empty uri and must vanish, which leaves three blocks from three
  // attachments and a text.
  const { contentBlocks, imageUrlPrefix, bubbleImages } = buildAttachmentSendPayload(
    [image, { ...file, uri: '' }, file],
    ' look ',
    { model: 'm' },
  )
  const ext = { model: 'm', mode: 'bypassPermissions' }
  expect(contentBlocks).toMatchObject([
    { type: 'image', mimeType: 'image/png', _meta: { icon: 'image', 'spindrel-ext': ext } },
    { type: 'resource_link', name: 'a b.pdf', _meta: { filename: 'a b.pdf', size: 9 } },
    { type: 'text', text: ' look ', _meta: { 'spindrel-ext': ext } },
  ])
  expect(imageUrlPrefix).toBe(`@${image.uri}`)
  expect(bubbleImages).toEqual([{ url: image.uri, name: 'sketch.svg', mimeType: 'image/png' }])
  // Text of blanks alone adds no block, so only the image remains.
  expect(buildContentBlocks(' ', [image])).toHaveLength(1)
})

test('a task on this machine names every file that can be opened, but not too many', () => {
  const at = (uri: string) => ({ ...file, uri, relativePath: 'attachments/a b.pdf' })
  // Only the first and last give a line: the file address is decoded and keeps its slash before
  // the drive, while the bare Windows path and the data URL are passed over.
  const uris = ['file:///C:/a%20b.pdf', 'C:\\a.pdf', 'data:,x', '/tmp/a.pdf']
  const options = { mode: 'local', sessionKey: 'task 1' } as const
  const payload = buildAttachmentSendPayload(uris.map(at), '', options)
  expect(payload.imageUrlPrefix).toBe('@/C:/a b.pdf\n@/tmp/a.pdf')
  const picture = { ...at('/tmp/a.png'), type: 'image' } as const
  const pictures = buildAttachmentSendPayload(Array(25).fill(picture), '', options)
  expect(pictures.imageUrlPrefix.split('\n')).toHaveLength(20)
  // The preview goes by the relative path and the session, not by the uri; blanks turn into plus
  // signs in the query.
  expect(pictures.bubbleImages[0]!.url).toBe(
    'sandbox-file://media/file?p=attachments%2Fa+b.pdf&session=task+1',
  )
})

// The drive's colon stays as it is, but # must be encoded, or the rest of the name would be read
// as a fragment.
test.each([
  ['C:\\Users\\李\\a #1.png', 'file:///C:/Users/%E6%9D%8E/a%20%231.png'],
  ['/home/ann/a.png', 'file:///home/ann/a.png'],
])('an attachment saved at %s is found at %s', async (path, uri) => {
  const save = async () => ({ success: true, path })
  expect(await saveLocalPromptAttachment('a', 'data:image/png;base64,AA==', save)).toEqual({ uri })
})

// The rows fail in turn on a data URL without base64, a refusal without a reason, a refusal with
// its own reason, and a path that doesn't begin at a root.
test.each([
  ['data:image/svg+xml,%3Csvg/%3E', { success: true, path: '/a' }, '附件「a」内容无效'],
  ['data:image/png;base64,AA==', { success: false }, '附件「a」保存失败'],
  ['data:image/png;base64,AA==', { success: false, error: '磁盘已满' }, '磁盘已满'],
  ['data:image/png;base64,AA==', { success: true, path: 'a/b' }, '附件保存位置不是绝对路径'],
])('%s with the answer %o fails with "%s"', async (dataUrl, answer, message) => {
  await expect(saveLocalPromptAttachment('a', dataUrl, async () => answer)).rejects.toThrow(message)
})
