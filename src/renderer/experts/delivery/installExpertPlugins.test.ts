// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearSkillInstallCache } from '../../skills/delivery/skillInstallCache'
import { installExpertPlugins } from './installExpertPlugins'

// Both cases use the same sandbox and slug, so the cache is emptied lest a landing remembered from
// one decide the other. The fake timers also drive Date.now, by which the plug-in lands.
beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'info').mockImplementation(() => {})
  clearSkillInstallCache()
})
afterEach(() => vi.useRealTimers())

// Infinity keeps the plug-in away beyond the minute of looking, while 20_000 lets it land after a
// third of it.
test.each([
  ['never', Infinity, 'failed'],
  ['after all', 20_000, 'ready'],
])('a plug-in that is refused and lands %s', async (_when, landsAfter, outcome) => {
  const start = Date.now()
  const listSandboxFiles = async () => (Date.now() - start < landsAfter ? [] : [{ path: 'a' }])
  const updateRuntime = async () => ({ apply_status: 'NOTHING_TO_APPLY', skipped_slugs: ['ada'] })
  Object.assign(window, { api: { sandbox: { listSandboxFiles, updateRuntime } } })
  const onRefused = vi.fn()
  const installing = installExpertPlugins([{ slug: 'ada', marketplace: '' }], {
    id: 'box',
    // look gets undefined as its key, not an empty text, so the installer takes it that it can
    // look into the sandbox.
    withSession: (look) => look(),
    isLeft: () => false,
    onRefused,
  })
  // Its user needn't wait for the end to read of it.
  await vi.advanceTimersByTimeAsync(100)
  // Only 100 ms have passed, so the refusal is told while the looking still goes on.
  expect(onRefused).toHaveBeenCalledOnce()
  await vi.runAllTimersAsync()
  expect(await installing).toBe(outcome)
})
