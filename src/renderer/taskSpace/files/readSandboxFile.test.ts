import { expect, test, vi } from 'vitest'
import { registerTaskType } from '../../tasks/localTasks'
import { readSandboxFile } from './readSandboxFile'

const readFileContent = vi.fn<() => Promise<string | null>>()
const readArtifactText = async () => 'an old copy'
vi.stubGlobal('window', { api: { sandbox: { readFileContent }, chatCache: { readArtifactText } } })
registerTaskType('local', 'local')

const gone = async () => null
const fails = () => Promise.reject(new Error('busy'))

test.each([
  ['is gone', 'cloud', gone, gone, { error: expect.stringContaining('不存在') }],
  ['was only just written', 'cloud', gone, async () => 'new', { content: 'new' }],
  ["can't be reached", 'cloud', fails, fails, { content: 'an old copy', isCopy: true }],
  ['is gone', 'local', gone, gone, { error: expect.stringContaining('不存在') }],
  ["can't be read", 'local', fails, fails, { error: 'busy' }],
])('a file that %s in a %s task', async (_, taskId, first, second, result) => {
  vi.useFakeTimers()
  readFileContent.mockImplementationOnce(first).mockImplementationOnce(second)
  const reading = readSandboxFile('a.md', taskId)
  await vi.runAllTimersAsync()
  expect(await reading).toMatchObject(result)
  readFileContent.mockReset()
})
