/*
 * Runs usePaste's handler on made-up clipboard events and checks which of its three callbacks
 * takes the content. The host's answer is mocked per case, so each row sets the page's files
 * against the host's. The window stub must stand before a paste, since the handler's path for
 * files writes to the log.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { usePaste } from './usePaste'

const readFiles = vi.fn(async (_options: object) => ({ ok: true, files: [] as object[] }))
const took = { insertText: vi.fn(), onFiles: vi.fn(), onClipboardFiles: vi.fn() }

const entry = (name: string) => ({ name, path: `/tmp/${name}` })
const paste = (types: string[], names: string[], text = '') => {
  const files = names.map((name) => ({ name }))
  const clipboardData = { types, files, getData: () => text }
  usePaste({ isLocalTask: () => false, ...took })({ clipboardData } as unknown as ClipboardEvent)
}

beforeEach(() => {
  vi.clearAllMocks()
  vi.stubGlobal('window', { api: { clipboard: { readFiles }, writeLog: () => {} } })
})

test('plain text is there at once, without asking the host', () => {
  paste(['text/plain'], [], 'hello')
  expect(took.insertText).toHaveBeenCalledWith('hello')
  expect(readFiles).not.toHaveBeenCalled()
})

// The host wins if it found at least as many files as the page: two against two go to
// onClipboardFiles, one against two to onFiles.
test.each([
  ['files that the host found too', ['a', 'b'], ['a', 'b'], '', 'onClipboardFiles'],
  ['more files than the host found', ['a', 'b'], ['a'], '', 'onFiles'],
  ['a screenshot', ['image.png'], [], '', 'onFiles'],
  ['cells with their picture', ['image.png'], [], 'a\tb', 'insertText'],
  ['paths of files', [], ['a'], '/tmp/a', 'onClipboardFiles'],
  ['the address of a link', [], [], 'https://host', 'insertText'],
] as const)('%s arrive as such', async (_name, pasted, found, text, taker) => {
  readFiles.mockResolvedValueOnce({ ok: true, files: found.map(entry) })
  paste(['text/uri-list'], [...pasted], text)
  // The handler returns before the host has answered, so the call has to be waited for.
  await vi.waitFor(() => expect(took[taker]).toHaveBeenCalledOnce())
  expect(readFiles).toHaveBeenCalledWith({ withData: true, withImageData: true })
})
