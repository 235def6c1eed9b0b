/*
 * Tests presets on two levels. The table feeds plain data to planSceneSkillInstall, while the
 * other tests run installDefaultSkills against a store that startSkills sets up, and then look at
 * the folders, the metadata and the lists.
 */
import { expect, test, vi } from 'vitest'
import { skillMd, startSkills } from '../testing/startSkills'
import { planSceneSkillInstall } from './planPresets'

const installed = { exists: true, hasSkillMd: true, userRemoved: false, version: '2.6.0' }

// Each row gives the local state, the offered version and the expected reason. `1.0.0` is lower
// than the installed `2.6.0` and still an upgrade, and ` 2.6.0 ` equals it once trimmed.
test.each([
  ['missing', undefined, '1', 'new'],
  ['without a manifest', { ...installed, hasSkillMd: false }, '1', 'new'],
  ['of another version', installed, '1.0.0', 'upgrade'],
  ['of the same version', installed, ' 2.6.0 ', undefined],
  ['without a version to compare', installed, undefined, undefined],
  ['removed by the user', { ...installed, userRemoved: true }, '3', undefined],
  ['changed by the user', { ...installed, userModified: true }, '3', undefined],
])('a preset that is %s', (_what, state, version, reason) => {
  const item = { skill_slug: 'draw', package_url: 'https://a/b', version }
  // For the missing preset `state && …` is undefined, from which Map makes an empty map.
  const states = new Map(state && [['draw', state]])
  // The second item's slug must be refused: where the first item yields nothing, a plan for `../x`
  // would stand at index 0 and fail the row.
  expect(planSceneSkillInstall([item, { ...item, skill_slug: '../x' }], states)[0]?.reason).toBe(
    reason,
  )
})

test('presets arrive, are upgraded and go; what the user removed or changed is left alone', async () => {
  const { skillService, presets, offer, listed, read, write, meta } = await startSkills()
  const { installDefaultSkills } = await import('./installDefaultSkills')
  const preset = async (slug: string, version: string) => ({
    skill_slug: slug,
    version,
    package_url: await offer(`${slug}-${version}`, { 'SKILL.md': skillMd(`${slug} ${version}`) }),
  })
  const offerAll = async (version: string, ...slugs: string[]) =>
    presets(await Promise.all(slugs.map((slug) => preset(slug, version))))

  // Each slug is named for its fate in the second round; all five start out installed at version
  // 1.
  await offerAll('1', 'kept', 'removed', 'changed', 'former', 'former-changed')
  await installDefaultSkills('t1')
  expect(listed()).toEqual(['changed', 'former', 'former-changed', 'kept', 'removed'])
  expect(meta('kept')).toMatchObject({ source: 'preset', version: '1' })

  await skillService.uninstall('removed')
  write('.corvale/skills/changed/SKILL.md', 'my own')
  write('.corvale/skills/former-changed/notes.md', 'my own')
  await skillService.setEnabled({ skill_slug: 'kept', enabled: false })
  // `former` and `former-changed` are no longer offered: the untouched one must go, the one with
  // the user's notes must stay.
  await offerAll('2', 'kept', 'removed', 'changed')
  await installDefaultSkills('t1')
  expect(listed()).toEqual(['changed', 'former-changed', 'kept'])
  expect(read('kept/SKILL.md')).toContain('kept 2')
  // The upgrade replaces the folder's content, yet the user's switch from before it must survive.
  expect(meta('kept').enabled).toBe(false)
  expect(read('changed/SKILL.md')).toBe('my own')
  // This is the backend's list, so `removed` is still in it although its folder is gone.
  expect(await skillService.listDefaultSlugs()).toEqual(['kept', 'removed', 'changed'])
})

test('a broken package takes no working preset away', async () => {
  const { presets, offer, read } = await startSkills({
    '.corvale/skills/draw/SKILL.md': 'works',
    '.corvale/skills/draw/.meta.json': '{"source":"preset","version":"1"}',
  })
  const package_url = await offer('draw', Buffer.from('half a zip'))
  // Version 2 against the stored 1 makes this an upgrade, so the broken download is really tried.
  presets([{ skill_slug: 'draw', version: '2', package_url }])
  const { installDefaultSkills } = await import('./installDefaultSkills')
  await installDefaultSkills('t1')
  await vi.waitFor(() => expect(read('draw/SKILL.md')).toBe('works'))
})
