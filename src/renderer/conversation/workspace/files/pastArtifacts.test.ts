// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { anArtifact, aTurn } from '../testing/turns'
import { createPastArtifacts } from './pastArtifacts'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'debug').mockImplementation(() => {})
})
afterEach(() => void vi.useRealTimers())

test('files that were only read out of a past answer are looked up, also in a sandbox that wakes slowly', async () => {
  const guessed = (path: string) => anArtifact(path, { source: 'text-fallback' })
  const artifacts = [guessed('plan.md'), guessed('gone.md')]
  const turns = [aTurn({ isHistory: true, artifacts })]
  const files = [{ path: '/workspace/docs/plan.md' }]
  const listSandboxFiles = vi.fn(async () => (listSandboxFiles.mock.calls.length > 2 ? files : []))
  Object.assign(window, { api: { sandbox: { listSandboxFiles } } })
  const save = vi.fn()
  const { checkLater } = createPastArtifacts({ taskId: () => 't1', store: { turns } }, save)
  checkLater()
  checkLater()
  await vi.advanceTimersByTimeAsync(300 + 2 * 800)
  expect(artifacts.map(({ path, source }) => `${path} ${source}`)).toEqual([
    'docs/plan.md undefined',
    'gone.md text-fallback',
  ])
  expect([listSandboxFiles, save].map(({ mock }) => mock.calls.length)).toEqual([3, 1])
})
