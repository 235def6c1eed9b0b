// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { LocalSkillInfo } from '../../../shared/hostServices'
import { useUserStore } from '../../account/useUserStore'
import { i18n } from '../../i18n'
import { describeBatchResult } from './describeBatchResult'
import { groupSkills } from './groupSkills'
import { describeInPageLanguage } from './describeInPageLanguage'
import { requestSceneSkillSync } from './requestSceneSkillSync'
import { useInstalledActions } from './useInstalledActions'

/**
 * The extra fields come last, so a test can override each default.
 */
const info = (skill_name: string, more: Partial<LocalSkillInfo> = {}): LocalSkillInfo => ({
  skill_name,
  name_cn: skill_name,
  description: '',
  ...more,
})

// Some tests switch the language or store the time of the last sync, and either would carry over
// into the next test.
beforeEach(() => {
  i18n.global.locale.value = 'zh-CN'
  sessionStorage.clear()
})

test('changed official skills are the user’s own; pinned ones come first, then the newest', () => {
  const { user, market } = groupSkills([
    info('old', { installed_at: 1 }),
    info('undated'),
    info('new', { installed_at: 2 }),
    info('pinned', { pinned: true }),
    info('storylens', { user_modified: true, installed_at: 3 }),
    info('idea-salon'),
    info('skill-creator', { pinned: true }),
  ])
  const slugs = (infos: LocalSkillInfo[]) => infos.map(({ skill_name }) => skill_name)
  // The changed storylens counts as the user's own and sorts by its date, 3 before 2 before 1,
  // while undated counts as 0. The skill-creator is in neither list, because hidden skills are
  // filtered out before the split, pinned or not.
  expect(slugs(user)).toEqual(['pinned', 'storylens', 'new', 'old', 'undated'])
  expect(slugs(market)).toEqual(['idea-salon'])
})

test('official skills speak the language of the page, unless the user has changed them', () => {
  const about = { name_cn: '灵感衣帽间', description: '形象手册' }
  const names = () =>
    [
      info('fashion-design-consultant', about),
      info('fashion-design-consultant', { ...about, user_modified: true }),
      info('crv-research-canvas', about),
      info('mine', about),
      info('constructor', about),
    ].map((skill) => describeInPageLanguage(skill).name_cn)
  expect(new Set(names())).toEqual(new Set(['灵感衣帽间']))
  i18n.global.locale.value = 'en-US'
  // The last skill is called constructor because objects inherit a property of that name: a lookup
  // that followed it would find a name there and take the skill for an official one.
  const [official, changed, preset, ...own] = names()
  expect([official, preset]).toEqual(['Inspired Wardrobe', 'Research canvas'])
  expect([changed, ...own]).toEqual(['灵感衣帽间', '灵感衣帽间', '灵感衣帽间'])
})

test('a run is told in one line', () => {
  const results = [
    { name: 'a', state: 'ok' as const },
    { name: 'b', state: 'skipped' as const },
    { name: 'c', state: 'failed' as const, reason: '满了' },
  ]
  // The failed skill appears twice, once in the counts and once with its reason.
  expect(describeBatchResult(results, '上传')).toBe(
    '上传成功 1 个，跳过 1 个（已在云端可用），失败 1 个；c：满了',
  )
})

test('one skill that can’t be uninstalled doesn’t keep the others', async () => {
  const toasts: string[] = []
  // Covers both ways to fail: broken rejects, while refused answers without success and without an
  // error, so its reason must become the text for an unknown one.
  const uninstall = vi.fn(async (slug: string) => {
    if (slug === 'broken') throw new Error('in use')
    return { success: slug !== 'refused' }
  })
  const showToast = (text: string) => void toasts.push(text)
  Object.assign(window, { api: { skill: { uninstall } }, showToast })
  const removed: string[] = []
  const actions = useInstalledActions({
    load: async () => {},
    remove: (slug) => void removed.push(slug),
  })
  await actions.uninstall(
    ['broken', 'refused', 'fine'].map((slug) => info(slug)),
    false,
  )
  // Only the skill that really went is taken off the list, and neither the progress nor a busy
  // mark outlasts the failures.
  expect([removed, actions.progress.value, actions.busy.size]).toEqual([['fine'], null, 0])
  expect(toasts).toEqual(['卸载成功 1 个，失败 2 个；broken：in use；refused：未知原因'])
})

test('new presets are looked for once in five minutes, and for nobody who is signed out', () => {
  // The fake timers also hold the clock that the throttle reads.
  vi.useFakeTimers()
  // Has to return a promise, since the caller attaches a catch to the result.
  const installDefaultSkills = vi.fn(async () => {})
  Object.assign(window, { api: { installDefaultSkills } })
  requestSceneSkillSync()
  useUserStore().setUser({}, 'token')
  requestSceneSkillSync()
  requestSceneSkillSync()
  // The signed-out call returns before it stores a time, so the next one goes through at once, and
  // the third falls within the five minutes.
  expect(installDefaultSkills).toHaveBeenCalledExactlyOnceWith('token')
  // Exactly five minutes are enough, as only a shorter gap is turned away.
  vi.advanceTimersByTime(5 * 60_000)
  requestSceneSkillSync()
  expect(installDefaultSkills).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
