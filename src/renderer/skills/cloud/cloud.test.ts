// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { isSkillInCloud, isSkillInCloudStrict } from './cloudFacts'
import type { SkillCloudFacts } from './cloudFacts'
import { resolveSkillCloudUse } from './cloudUsePlan'
import {
  clearCachedSkillPackageUrl,
  forgetSkillPackageUrls,
  getCachedSkillPackageUrl,
  rememberSkillPackageUrl,
} from './packageUrls'
import { withReaderSession } from './readerSession'
import { judgePresence } from './reconcileCloudPresence'
import { isPluginDirInSandbox } from './sandboxPlugins'
import { normalizeSandboxSlug } from './sandboxSkills'

// Runs after a failed test too, so that the fake clock of the first one can't hold up those that
// wait for real.
afterEach(() => vi.useRealTimers())

test('the address of a package runs out, also within one page, and can be forgotten', () => {
  vi.useFakeTimers()
  rememberSkillPackageUrl('a', 'https://storage.test/a.zip')
  rememberSkillPackageUrl('b', 'https://storage.test/b.zip')
  clearCachedSkillPackageUrl('b')
  // 'constructor' was never remembered, but a careless lookup in a plain object would find the
  // inherited function of that name.
  const known = () => ['a', 'b', 'constructor'].map(getCachedSkillPackageUrl)
  expect(known()).toEqual(['https://storage.test/a.zip', undefined, undefined])
  // 110 minutes later the address of 'a' must be gone, without a reload of the page.
  vi.advanceTimersByTime(110 * 60_000)
  expect(known()).toEqual([undefined, undefined, undefined])
  // Remembered anew, so that it is the forgetting and not the elapsed time that empties it.
  rememberSkillPackageUrl('a', 'https://storage.test/a.zip')
  forgetSkillPackageUrls()
  expect(getCachedSkillPackageUrl('a')).toBeUndefined()
})

const own: SkillCloudFacts = { skill_name: 'mine' }
const preset: SkillCloudFacts = { skill_name: 'given', source: 'preset' }
/**
 * Later than the 100 of the other marks, so the removal outweighs them.
 */
const removed = { cloud_removed_at: 200 }
// A skill uploaded at 100 counts as in the cloud and has no badge, but without a package address
// it is uploaded again, unasked. One only seen at 100 and removed at 200 was never agreed to, so
// the user is asked. A removed preset needs that consent too, but no upload, hence "by slug".
test.each<[string, SkillCloudFacts, boolean, string]>([
  ['never uploaded', own, false, 'confirm-upload, badge'],
  ['never uploaded, reminders off', own, true, 'silent-upload, badge'],
  ['uploaded before', { ...own, cloud_synced_at: 100 }, false, 'silent-upload'],
  [
    'removed after a scan saw it',
    { ...own, cloud_seen_at: 100, ...removed },
    false,
    'confirm-upload, badge',
  ],
  ['an official one', { skill_name: 'storylens' }, false, 'ready'],
  ['a preset', preset, false, 'ready'],
  ['a preset that was removed', { ...preset, ...removed }, false, 'confirm-upload, badge, by slug'],
])('the plan for a skill: %s', (_case, facts, skipAllReminders, expected) => {
  const context = { defaultSlugs: new Set<string>(), hasPackageUrl: false, skipAllReminders }
  const { action, showLocalBadge, provisionBySlug } = resolveSkillCloudUse(facts, context)
  const parts = [action, showLocalBadge && 'badge', provisionBySlug && 'by slug']
  expect(parts.filter(Boolean).join(', ')).toBe(expected)
  // A known package address settles it for each row, even for the removed ones.
  expect(resolveSkillCloudUse(facts, { ...context, hasPackageUrl: true }).action).toBe('ready')
})

test('a removal that no scan can have seen is doubted', () => {
  // Uploaded at 100, removed at 200, never seen by a scan: the strict check compares 200 with 100
  // and says no, the lenient one distrusts the removal.
  const facts = { ...own, cloud_synced_at: 100, ...removed }
  expect([isSkillInCloud(facts), isSkillInCloudStrict(facts)]).toEqual([true, false])
})

// The last column is the presence to be written; undefined means that the scan changes nothing.
test.each([
  ['found for the first time', 'My_Skill', {}, true],
  ['found, as is known', 'my-skill', { cloud_seen_at: 100 }, undefined],
  ['found again', 'my.skill', { cloud_seen_at: 100, ...removed }, true],
  ['missing, never seen', 'other', { cloud_synced_at: 100 }, undefined],
  ['missing', 'other', { cloud_seen_at: 100 }, false],
  ['missing, as is known', 'other', { cloud_seen_at: 100, ...removed }, undefined],
])('a scan: %s', (_case, folder, marks, present) => {
  const info = { skill_name: 'my-skill', name_cn: '', description: '', ...marks }
  // Keyed by the normalised name, through which 'My_Skill' and 'my.skill' are both found for
  // 'my-skill'.
  const folders = new Map([[normalizeSandboxSlug(folder), folder]])
  expect(judgePresence(info, folders)?.present).toBe(present)
})

test('a reader session closes with its last user', async () => {
  const disconnect = vi.fn(async () => {})
  const initSession = async () => ({ sandboxId: 'box' })
  Object.assign(window, { api: { sandbox: { initSession, disconnect } } })
  let finish = () => {}
  // Stays open until finish is called. The real resolver is only set once the callback runs;
  // before that, finish does nothing.
  const slow = withReaderSession('key', () => new Promise<void>((resolve) => (finish = resolve)))
  await withReaderSession('key', async (openKey) => expect(openKey).toBe('key'))
  // The second user is done, but the first still needs the session.
  expect(disconnect).not.toHaveBeenCalled()
  finish()
  await slow
  expect(disconnect).toHaveBeenCalledExactlyOnceWith('key')
})

test('a plug-in is found at either of its places, also when the other can’t be listed', async () => {
  const asked: string[] = []
  const listSandboxFiles = async ({ dirPath }: { dirPath: string }) => {
    asked.push(dirPath)
    // The first place always fails, so 'critic' can only be found at the second.
    if (dirPath.includes('local_plugins')) throw new Error('not ready')
    return dirPath.endsWith('/critic') ? [{ path: `${dirPath}/plugin.json` }] : []
  }
  Object.assign(window, { api: { sandbox: { listSandboxFiles } } })
  expect(await isPluginDirInSandbox('critic', 'key', 'school')).toBe(true)
  // Without a third argument the plug-in's own name takes that part of the path, as the last two
  // paths below show.
  expect(await isPluginDirInSandbox('muse', 'key')).toBe(false)
  expect(asked).toEqual([
    '/root/.spindrel/local_plugins/school/plugins/critic',
    '/root/.spindrel/plugins/cache/school/critic',
    '/root/.spindrel/local_plugins/muse/plugins/muse',
    '/root/.spindrel/plugins/cache/muse/muse',
  ])
})
