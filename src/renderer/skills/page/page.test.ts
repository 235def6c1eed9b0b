// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { waitForSkillLanded } from './runSandboxInstall'

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})
afterEach(() => vi.useRealTimers())

// Looks come at 0, 1, 2 and 3 s, so the fourth finds the folder, and one second of settling makes
// 4000 ms. Without a landing there are 30 looks, from 0 to 29 s, and no settling.
test.each([
  ['after 2.5 s', 2500, 4, true, 4000],
  ['never', Infinity, 30, false, 29_000],
])('a folder that lands %s', async (_when, landsAfter, checks, hasLanded, tookMs) => {
  const start = Date.now()
  let looks = 0
  async function listSandboxFiles({ dirPath }: { dirPath: string }) {
    // Counts listings of the skill's own folder, not of others.
    if (dirPath.endsWith('/a')) looks++
    return Date.now() - start >= landsAfter ? [{ path: `${dirPath}/SKILL.md` }] : []
  }
  Object.assign(window, { api: { sandbox: { listSandboxFiles } } })
  const waiting = waitForSkillLanded('a', 'key').then((result) => [result, Date.now() - start])
  await vi.runAllTimersAsync()
  expect(await waiting).toEqual([hasLanded, tookMs])
  expect(looks).toBe(checks)
})
