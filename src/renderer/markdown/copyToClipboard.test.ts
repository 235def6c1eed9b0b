// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { copyToClipboard } from './copyToClipboard'

const takeText = vi.fn<(text: string) => Promise<void>>()
const copyCommand = vi.fn<() => boolean>()
const announce = vi.fn()

beforeEach(() => {
  announce.mockClear()
  Object.assign(window, {
    showToast: (message: string, type: string) => announce(message, type),
  })
  vi.spyOn(console, 'error').mockReturnValue()
  vi.stubGlobal('navigator', { clipboard: { writeText: takeText } })
  document.execCommand = copyCommand
  takeText.mockReset().mockResolvedValue()
  copyCommand.mockReset()
})

test('a copied text is announced in the words asked for', async () => {
  await copyToClipboard('code', 'Code copied')
  await copyToClipboard('code', false)
  expect(takeText.mock.calls).toEqual([['code'], ['code']])
  expect(announce.mock.calls).toEqual([['Code copied', 'success']])
})

test('without access to the clipboard the copy command serves', async () => {
  takeText.mockRejectedValue(new Error('denied'))
  copyCommand.mockImplementation(() => document.querySelector('textarea')?.value === 'code')
  await copyToClipboard(Promise.resolve('code'), 'Copied')
  expect(announce).toHaveBeenCalledOnce()
})

test('nothing is announced when nothing was copied', async () => {
  takeText.mockRejectedValue(new Error('denied'))
  copyCommand.mockReturnValue(false)
  await expect(copyToClipboard('code')).rejects.toThrow()
  expect(announce).not.toHaveBeenCalled()
  expect(document.querySelector('textarea')).toBeNull()
})
