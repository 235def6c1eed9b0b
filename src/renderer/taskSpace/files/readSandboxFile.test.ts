/*
 * Runs the reader against a stubbed bridge, where each case sets what the first and the second
 * read of the sandbox answer. Together the cases show when a read is tried again, when a kept copy
 * steps in and which error is left if there is none.
 */
import { expect, test, vi } from 'vitest'
import { registerTaskType } from '../../tasks/localTasks'
import { readSandboxFile } from './readSandboxFile'

const readFileContent = vi.fn<() => Promise<string | null>>()
const readArtifactText = async () => 'an old copy'
/**
 * Only copied.md has a copy. The text stub would answer for any path, so this time alone decides.
 */
const getArtifactTime = async (_: string, path: string) => (path === 'copied.md' ? 5 : null)
const chatCache = { readArtifactText, getArtifactTime }
vi.stubGlobal('window', { api: { sandbox: { readFileContent }, chatCache } })
registerTaskType('local', 'local')

const gone = async () => null
const fails = () => Promise.reject(new Error('busy'))

const copy = { content: 'an old copy', copiedAt: 5 }
const missing = { error: expect.stringContaining('不存在') }

// The second answer is used only if the first finds no file in a cloud task. Local tasks and
// rejected reads don't try again.
test.each([
  ['is gone', 'a.md in cloud', gone, gone, missing],
  ['is gone', 'copied.md in cloud', gone, gone, copy],
  ['was only just written', 'copied.md in cloud', gone, async () => 'new', { content: 'new' }],
  ["can't be reached", 'copied.md in cloud', fails, fails, copy],
  ['is gone', 'a.md in local', gone, gone, missing],
  ['is gone', 'copied.md in local', gone, gone, copy],
  ["can't be read", 'a.md in local', fails, fails, { error: 'busy' }],
])('a file that %s: %s', async (_, place, first, second, result) => {
  const [path = '', taskId = ''] = place.split(' in ')
  // Set before the read starts, so that its wait before the second try runs on fake time.
  vi.useFakeTimers()
  readFileContent.mockImplementationOnce(first).mockImplementationOnce(second)
  const reading = readSandboxFile(path, taskId)
  await vi.runAllTimersAsync()
  expect(await reading).toMatchObject(result)
  // A case that reads once leaves its second answer queued, which the next case would otherwise
  // get.
  readFileContent.mockReset()
})
