import { expect, test, vi } from 'vitest'
import { readSandboxFile } from './readSandboxFile'

const readFileContent = vi.fn<() => Promise<string | null>>()
const readArtifactText = async () => 'an old copy'
vi.stubGlobal('window', { api: { sandbox: { readFileContent }, chatCache: { readArtifactText } } })

test.each([
  ['is gone for good', async () => null, { content: 'an old copy' }],
  ['can not be asked for again', () => Promise.reject(new Error('busy')), { error: 'busy' }],
  ['was only just written', async () => 'new', { content: 'new' }],
])('of a file that %s, no old copy passes for the file', async (_, second, result) => {
  vi.useFakeTimers()
  readFileContent.mockResolvedValueOnce(null).mockImplementationOnce(second)
  const reading = readSandboxFile('a.md', 'task')
  await vi.runAllTimersAsync()
  expect(await reading).toMatchObject(result)
})
