/*
 * Runs useWorkspacePaths under fake timers against a sandbox whose listings the test answers by
 * hand, so that a slow listing can be overtaken by a newer request. The composable lives in an
 * effect scope, as it registers a dispose hook.
 */
import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { ChatWorkspace } from '../../conversation/workspace/useChatWorkspace'
import { useWorkspacePaths } from './useWorkspacePaths'

/**
 * One resolver for each listing asked for, in call order.
 */
const listings: ((paths: string[]) => void)[] = []
const sandbox = {
  getDataEndpoint: async () => '',
  listSandboxFiles: () =>
    new Promise((resolve) =>
      listings.push((paths) => resolve(paths.map((path) => ({ path, size: '1' })))),
    ),
}
const removed: string[] = []
/**
 * Collects whichever of the two files the listing lacks.
 */
const syncArtifactsWithSandbox = (isMissing: (path: string) => boolean) =>
  removed.push(...['first.md', 'second.md'].filter(isMissing)).valueOf()

const scope = effectScope()
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('window', { api: { sandbox } })
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

test('a listing that began before a file was written takes no record of it away', async () => {
  const workspace = { syncArtifactsWithSandbox } as unknown as ChatWorkspace
  const { scheduleWorkspacePathScan, workspacePaths } = scope.run(() =>
    useWorkspacePaths('task', workspace),
  )!
  scheduleWorkspacePathScan()
  await vi.advanceTimersByTimeAsync(600)
  scheduleWorkspacePathScan()
  // Scheduling again has raised the counter from 2 to 3, so this answer, which still belongs to 2,
  // is dropped; otherwise second.md would be recorded as removed.
  listings[0]!(['/workspace/first.md'])
  await vi.advanceTimersByTimeAsync(600)
  expect(removed).toEqual([])
  listings[1]!(['/workspace/first.md', '/workspace/second.md'])
  await vi.advanceTimersByTimeAsync(0)
  // Paths come out relative to the workspace.
  expect([...workspacePaths.value!]).toEqual(['first.md', 'second.md'])
  expect(removed).toEqual([])
})
