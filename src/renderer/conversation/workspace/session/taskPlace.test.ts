// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { useTaskStore } from '../../../tasks/useTaskStore'
import { anArtifact, aTurn } from '../testing/turns'
import { useChatWorkspace } from '../useChatWorkspace'

test('a full listing proves no file of a local task gone, also when only the list of tasks is open', async () => {
  // None of these 2000 paths is the artifact's, so taking the listing for complete would drop it.
  const listed = Array.from({ length: 2000 }, (_, index) => ({ path: `/workspace/${index}.md` }))
  const sandbox = {
    initSession: async () => ({ taskType: 'local', sessionId: 'agent' }),
    getZuvRuntimeCapability: async () => ({ available: true }),
    listSandboxFiles: vi.fn(async () => listed),
    disconnect: async () => {},
  }
  vi.stubGlobal('api', { sandbox, events: { on() {}, off() {} } })
  useTaskStore().create({ id: 'background', title: '', taskType: 'local' })
  const workspace = useChatWorkspace({ sessionId: 'background' })
  const artifact = anArtifact('deep/report.md')
  // The artifact has to be in a turn before the session opens, so that it is there when the files
  // are listed.
  workspace.hydrateFromCache([aTurn({ artifacts: [artifact] })])
  await workspace.ensureSession()
  await workspace.waitForArtifactsReady()
  // Without this check the next one would also pass if no files had ever been listed, and would
  // prove nothing about how the listing is read.
  expect(sandbox.listSandboxFiles).toHaveBeenCalled()
  expect(workspace.turns[0]!.artifacts).toEqual([artifact])
  workspace.dispose()
})
