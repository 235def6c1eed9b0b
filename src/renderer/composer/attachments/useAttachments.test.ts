// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { ClipboardFileEntry } from '../../../shared/hostServices'
import type { ComposerAttachment } from '../../handOver/types'
import { useAttachments } from './useAttachments'

/**
 * Shared by all tests, so it is emptied before each one.
 */
const toasts: string[] = []

function open({ isLocalTask = false } = {}) {
  // Filled in place, so that the composable counts images and finds known paths in what earlier
  // calls attached.
  const attached: ComposerAttachment[] = []
  const attach = (some: ComposerAttachment[]) => void attached.push(...some)
  const options = { attached: () => attached, attach, isLocalTask: () => isLocalTask }
  return { attached, ...useAttachments(options) }
}

/**
 * Without content the entry has no dataUrl, which a cloud task can't do without but a local one
 * can.
 */
const copied = (name: string, content = true): ClipboardFileEntry => ({
  path: `/home/ann/${name}`,
  name,
  size: 1,
  mediaType: name.endsWith('.png') ? 'image/png' : 'text/plain',
  ...(content ? { dataUrl: 'data:text/plain;base64,eA==' } : {}),
})

beforeEach(() => {
  toasts.length = 0
  const getFilePathForFile = vi.fn((file: File) => `/home/ann/${file.name}`)
  const showToast = (text: string) => void toasts.push(text)
  Object.assign(window, { showToast, api: { getFilePathForFile } })
})

test('a cloud task gets the content of copied files, and says which have none', async () => {
  const { attached, addClipboardFiles } = open()
  await addClipboardFiles([copied('a.txt'), copied('film.mp4', false), copied('b.txt')])
  expect(attached.map(({ name, filePath }) => [name, filePath])).toEqual([
    ['a.txt', undefined],
    ['b.txt', undefined],
  ])
  expect(attached[0]!.dataUrl).toMatch(/^data:text\/plain.*,eA==$/)
  // The file without content is skipped alone; those before and after it still go in.
  expect(toasts).toEqual([expect.stringContaining('film.mp4')])
})

test('a task on this machine takes files of any kind where they lie, each once', async () => {
  const { attached, addFiles, addClipboardFiles } = open({ isLocalTask: true })
  // The stubbed getFilePathForFile gives this file the same path as the copied script.sh below,
  // which is therefore dropped as known.
  await addFiles([new File(['x'], 'script.sh')])
  await addClipboardFiles([copied('script.sh', false), copied('model.blend', false)])
  expect(attached.map(({ filePath, dataUrl }) => [filePath, dataUrl])).toEqual([
    ['/home/ann/script.sh', undefined],
    ['/home/ann/model.blend', undefined],
  ])
  // Pictures 0 to 9 reach the limit of ten, so 10 and 11 are refused in one toast; with the two
  // documents that makes 12 attachments.
  const pictures = Array.from({ length: 12 }, (_, index) => copied(`${index}.png`))
  await addClipboardFiles(pictures)
  expect(attached).toHaveLength(12)
  expect(toasts).toEqual([expect.stringMatching(/10\.png.*, 11\.png/)])
})

test('what is still being read does not follow the user into another conversation', async () => {
  const { attached, isReading, addFiles, leaveConversation } = open()
  // Not awaited yet: isReading is set at once, while the reading itself starts later.
  const adding = addFiles([new File(['x'], 'a.txt')])
  expect(isReading.value).toBe(true)
  // Raises the conversation count, so the batch, which began under the old one, stops after its
  // first read and attaches nothing.
  leaveConversation()
  await adding
  expect([attached, isReading.value]).toEqual([[], false])
})
