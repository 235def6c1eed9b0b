import { existsSync, symlinkSync, truncateSync } from 'node:fs'
import { expect, test } from 'vitest'
import { editFrontMatter } from '../methods/editFrontMatter'
import { skillMd, startSkills } from '../testing/startSkills'
import { parseSkillMd } from './skillMd'

test.each([
  ['the first line wins', '---\nname: a\nslug: b\n---\n', { skillSlug: 'a' }],
  [
    'a folded text',
    '---\ndescription: >-\n  one\n\n  two\nversion: 2\n---',
    { skillDescription: 'one two', skillVersion: '2' },
  ],
  ['a literal text', '---\ndesc: |\n  one\n  two\n---', { skillDescription: 'one\ntwo' }],
  ['quotes and CR LF', '---\r\ntitle: "海报"\r\n---\r\n# Other', { skillNameCn: '海报' }],
  [
    'a heading in place of a name',
    '\uFEFF---\nname_cn: x\n---\n## No\n# Yes ',
    { skillNameCn: 'Yes' },
  ],
  ['an indented key is none', '---\nmeta:\n  version: 3\n---', {}],
  ['nothing', '', {}],
])('a manifest is read: %s', (_what, text, fields) => {
  expect(parseSkillMd(text)).toEqual(fields)
})

test.each([
  [
    'one line',
    '---\nname: a\nversion: 1\n---\nText',
    { version: '2' },
    '---\nname: a\nversion: 2\n---\nText',
  ],
  [
    'CR LF stays',
    '---\r\nname: a\r\n---\r\nText',
    { version: '2' },
    '---\r\nname: a\r\nversion: 2\r\n---\r\nText',
  ],
  [
    'a whole block',
    '---\ndescription: |\n  one\n  two\nname: a\n---\n',
    { description: 'x\n\ny' },
    '---\ndescription: x y\nname: a\n---\n',
  ],
  ['nothing there', 'Text', { version: '1', category: '' }, '---\nversion: 1\n---\nText'],
  ['an empty front matter', '---\n---\nText', { version: '1' }, '---\nversion: 1\n---\nText'],
])('the front matter is edited: %s', (_what, text, changes, edited) => {
  expect(editFrontMatter(text, changes)).toBe(edited)
})

const DRAW = { '.corvale/skills/draw/SKILL.md': skillMd('Draws') }

test('an uninstalled skill is gone, and stays known as removed since then', async () => {
  const { skillService, store } = await startSkills(DRAW)
  expect(await skillService.uninstall('draw')).toEqual({ success: true })
  expect([existsSync(store('draw')), await skillService.listInstalled()]).toEqual([false, []])
  const { getSkillRemovedAt } = await import('./tombstones')
  const removedAt = getSkillRemovedAt('draw')
  expect(removedAt).toBeGreaterThan(0)
  await skillService.uninstall('draw')
  expect(getSkillRemovedAt('draw')).toBe(removedAt)
  expect((await skillService.uninstall('../x')).error).toBe('无效的 skill_slug: ../x')
})

test('lists show live skills alone, and heal an old mark that nothing confirms', async () => {
  const { skillService, meta, write } = await startSkills({
    ...DRAW,
    '.corvale/skills/healed/SKILL.md': skillMd('Healed'),
    '.corvale/skills/healed/.meta.json': '{"userRemoved":true,"enabled":false}',
    '.corvale/skills/off/SKILL.md': skillMd('Off'),
    '.corvale/skills/off/.meta.json': '{"enabled":false}',
    '.corvale/skills/created/SKILL.md': skillMd('Reserved'),
    '.corvale/skills/.staging.a.b/SKILL.md': skillMd('Half'),
    '.corvale/skills/empty/notes.md': '',
  })
  expect((await skillService.listInstalled()).sort()).toEqual(['draw', 'healed'])
  expect(meta('healed')).toEqual({ userRemoved: false, enabled: true })
  await skillService.setPinned({ skill_slug: 'draw', pinned: true })
  await skillService.setPinned({ skill_slug: 'away', pinned: true })
  await skillService.markCloudSynced({ skill_slug: 'draw' })
  const { draw } = await skillService.listLocalSkillInfos()
  expect(draw).toMatchObject({
    name_cn: 'Draws',
    description: 'Draws',
    pinned: true,
    cloud_removed_at: 0,
  })
  expect(draw!.cloud_synced_at).toBeGreaterThan(0)
  const early = () => skillService.listPinnedSlugs()
  expect(await early()).toEqual({ success: true, pinned: ['away'] })
  // It is installed by now, and its user no longer wants it pinned.
  write('.corvale/skills/away/SKILL.md', skillMd('Away'))
  await skillService.setPinned({ skill_slug: 'away', pinned: false })
  expect(await early()).toEqual({ success: true, pinned: [] })
})

test('a record that somebody filled with anything spoils no list', async () => {
  const { skillService } = await startSkills({
    ...DRAW,
    '.corvale/skills/draw/.meta.json': '{"name":5,"description":{"a":1},"source":[],"pinned":true}',
  })
  expect((await skillService.listLocalSkillInfos()).draw).toMatchObject({
    name_cn: 'Draws',
    description: 'Draws',
    pinned: true,
  })
})

test('an official skill counts as changed once the user has changed anything in it', async () => {
  const { skillService, offer, write } = await startSkills()
  const package_url = await offer('s', { 'SKILL.md': skillMd('Story'), 'refs/a.md': 'a' })
  await skillService.install({ skill_slug: 'storylens', package_url })
  const isModified = async () => (await skillService.listLocalSkillInfos()).storylens!.user_modified
  expect(await isModified()).toBeUndefined()
  // The same content at another time.
  write('.corvale/skills/storylens/refs/a.md', 'a')
  expect(await isModified()).toBeUndefined()
  write('.corvale/skills/storylens/refs/a.md', 'b')
  expect(await isModified()).toBe(true)
})

test('a renamed skill takes the place of another, which stays when the move fails', async () => {
  const { skillService, read, listed } = await startSkills({
    ...DRAW,
    '.corvale/skills/ink/SKILL.md': 'ink',
  })
  const rename = (old_slug: string, new_slug: string) =>
    skillService.renameLocal({ old_slug, new_slug })
  expect((await rename('gone', 'ink')).error).toBe('目录不存在: gone')
  expect(read('ink/SKILL.md')).toBe('ink')
  expect(await rename('draw', 'ink')).toEqual({ success: true })
  expect([listed(), read('ink/SKILL.md')]).toEqual([['ink'], skillMd('Draws')])
})

test('a skill that can not be read takes no other away, and lists that ask at once agree', async () => {
  const slug = 'inspiration-pocket'
  const { skillService, store } = await startSkills({
    [`.corvale/skills/${slug}/SKILL.md`]: skillMd('Makes skills'),
    [`.corvale/skills/${slug}/.meta.json`]: '{"source":"preset","origin_skill_md_sha":"other"}',
    '.corvale/skills/broken/a.txt': '',
  })
  symlinkSync('SKILL.md', store('broken/SKILL.md'))
  const lists = await Promise.all([1, 2, 3].map(() => skillService.listLocalSkillInfos()))
  for (const list of lists) expect(list).toMatchObject({ [slug]: { user_modified: true } })
  expect(await skillService.listInstalled()).toEqual([slug])
  const { reason } = await skillService.installBySlug({ skill_slug: 'broken' })
  expect(reason).toBe('not_supported')
})

test('a manifest without end is listed by its head, and the skills after it as well', async () => {
  const { store } = await startSkills({
    '.corvale/skills/a/SKILL.md': '---\nname: Endless\n---\n',
    '.corvale/skills/b/SKILL.md': '---\nname: Short\n---\n',
  })
  truncateSync(store('a/SKILL.md'), 2 ** 30)
  const { loadSkills } = await import('./loadSkills')
  expect((await loadSkills()).map(({ name }) => name)).toEqual(['Endless', 'Short'])
})
