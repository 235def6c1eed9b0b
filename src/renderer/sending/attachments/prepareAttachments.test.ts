// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { ComposerAttachment } from '../../handOver/types'
import { i18n } from '../../i18n'
import { prepareAttachments } from './prepareAttachments'
import { ensureAttachmentName } from './uploadFormat'

const copyPromptAttachmentIntoSession = vi.fn()
const savePromptAttachment = vi.fn()
const uploadAttachmentToVambo = vi.fn()

beforeEach(() => {
  i18n.global.locale.value = 'en-US'
  const api = { copyPromptAttachmentIntoSession, savePromptAttachment, uploadAttachmentToVambo }
  Object.assign(window, { api })
  copyPromptAttachmentIntoSession.mockResolvedValue({ success: true, path: '/w/copy' })
  savePromptAttachment.mockResolvedValue({ success: true, path: '/w/saved' })
  uploadAttachmentToVambo.mockResolvedValue({ success: true, url: 'https://storage/uploaded' })
})

const dataUrl = 'data:application/pdf;base64,eA=='
const filePath = '/home/ann/a.pdf'
/**
 * The capitals check that a web address is recognized whatever the case of its scheme.
 */
const onTheWeb = { filePath: 'HTTPS://web/a' }
/**
 * Has neither a path nor data by default, so each test adds just the source it is about.
 */
const attachment = (fields: Partial<ComposerAttachment>): ComposerAttachment => ({
  id: 'a',
  type: 'file',
  name: 'a.pdf',
  size: 1,
  mediaType: 'application/pdf',
  ...fields,
})
const image = { type: 'image', name: 'a.png', mediaType: 'image/png' } as const

// Each row gives the task type, the fields laid over the default attachment and the expected
// address; undefined means that it is left out. A local task copies a file on disk even when data
// is at hand, an image on the web keeps its address, and any other file on the web needs data that
// can be uploaded.
test.each([
  ['local', { filePath, dataUrl }, '/w/copy'],
  ['local', { dataUrl }, 'file:///w/saved'],
  ['local', { ...image, ...onTheWeb }, 'HTTPS://web/a'],
  ['local', onTheWeb, undefined],
  ['local', { ...onTheWeb, dataUrl }, 'https://storage/uploaded'],
  ['cloud', { filePath, dataUrl }, 'https://storage/uploaded'],
  ['cloud', { ...image, ...onTheWeb }, 'HTTPS://web/a'],
  ['cloud', {}, undefined],
] as const)('an agent of a %s task reads %j at %s', async (taskType, fields, uri) => {
  const prepared = await prepareAttachments([attachment(fields)], taskType, 't1')
  expect(prepared.map((one) => one.uri)).toEqual(uri ? [uri] : [])
})

test('the first attachment that can not be reached is named, and nothing after it is sent', async () => {
  const files = [attachment({ dataUrl }), attachment({ name: 'b.pdf', dataUrl })]
  // The reset also forgets the uploads of earlier tests, which the count below would otherwise
  // include.
  uploadAttachmentToVambo.mockReset().mockResolvedValue({ success: false, url: '' })
  await expect(prepareAttachments(files, 'cloud', 't1')).rejects.toThrow('"a.pdf"')
  expect(uploadAttachmentToVambo).toHaveBeenCalledOnce()
  const here = attachment({ name: 'c.pdf', filePath })
  // The third file has only a host path, which a cloud task refuses before it uploads anything.
  // The count therefore stays at one, although two files with data come first.
  await expect(prepareAttachments([...files, here], 'cloud', 't1')).rejects.toThrow('"c.pdf"')
  expect(uploadAttachmentToVambo).toHaveBeenCalledOnce()
})

// A missing extension comes from the media type, as in photo.jpg, or else from the data URL, as in
// notes.pdf. A blank name becomes attachment.bin, and an uploadName wins over the name.
test.each([
  [{ name: 'photo', mediaType: 'image/jpeg' }, 'photo.jpg'],
  [{ name: 'report.final', mediaType: 'x/y' }, 'report.final'],
  [{ name: ' ', mediaType: '' }, 'attachment.bin'],
  [{ name: 'notes', mediaType: 'x/y', dataUrl }, 'notes.pdf'],
  [{ name: 'logo.svg', uploadName: 'logo.png' }, 'logo.png'],
])('an attachment %j is stored as %s', (fields, name) => {
  expect(ensureAttachmentName(attachment(fields))).toBe(name)
})
