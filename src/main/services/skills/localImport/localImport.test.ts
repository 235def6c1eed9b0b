import { symlinkSync, writeFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { packZip, renameInZip } from '../testing/packZip'
import { skillMd, startSkills } from '../testing/startSkills'
import { identifySource } from './sourceIdentity'

test.each([
  ['---\nname: My-Skill\nname_cn: "海报"\n---', 'a.zip', { slug: 'my-skill', nameCn: '海报' }],
  ['---\r\nname: x y\r\nslug: one\r\n---', 'a.zip', { slug: 'one' }],
  ['---\nname: two words\nname_cn: 海报\n---', 'My Skill (1).ZIP', { slug: 'my-skill-1' }],
  ['---\nslug: Installed\n---', 'a.zip', undefined],
  ['', '海报.zip', undefined],
])('%j in %s is identified', (text, source, identity) => {
  expect(identifySource(text, source)).toEqual(identity)
})

test('a folder is imported without what its links lead to', async () => {
  const { skillService, at, read, meta } = await startSkills({
    'mine/wrapper/SKILL.md': skillMd('Mine', 'mine'),
    'mine/wrapper/a.md': 'a',
    'secret.txt': 'secret',
  })
  symlinkSync(at('secret.txt'), at('mine/wrapper/secret.txt'))
  symlinkSync('a.md', at('mine/wrapper/same.md'))
  const request = { source_path: at('mine') }
  expect(await skillService.installFromZipPath(request)).toEqual({
    success: true,
    skill_slug: 'mine',
    skill_name: 'mine',
  })
  expect([read('mine/same.md'), read('mine/secret.txt')]).toEqual(['a', undefined])
  expect(meta('mine')).toMatchObject({ name: 'Mine', source: 'import' })
  expect(await skillService.installFromZipPath(request)).toEqual({
    success: false,
    error_code: 'already_exists',
    skill_slug: 'mine',
    skill_name: 'Mine',
  })
})

test.each([
  ['a mark', Buffer.from('\uFEFF---\r\nname: Poster\r\n---\r\n')],
  ['Chinese letters', Buffer.from('---\nname: Poster\nname_cn: \xba\xa3\xb1\xa8\n---\n', 'latin1')],
])('a skill from an editor on Windows that writes %s is known by its name', async (_, text) => {
  const { skillService, at, read } = await startSkills({ 'mine/a.md': 'a' })
  writeFileSync(at('mine/SKILL.md'), text)
  const imported = await skillService.installFromZipPath({ source_path: at('mine') })
  expect(imported.skill_slug).toBe('poster')
  expect(read('poster/SKILL.md')).toMatch(/^---\r?\nname: poster\r?\n(name_cn: 海报\n)?---/)
})

test('what is no skill is refused, and changes nothing', async () => {
  const { skillService, at, listed, fake } = await startSkills({
    'a.txt': '',
    'empty/a.txt': '',
    'two/a/a.txt': '',
    'two/b/SKILL.md': skillMd('B', 'b'),
  })
  const files = { 'SKILL.md': skillMd('Evil', 'evil'), 'aaaaaaa.txt': '' }
  writeFileSync(at('evil.zip'), renameInZip(await packZip(files), 'aaaaaaa', '../evil'))
  const codeOf = async (name?: string) =>
    (await skillService.installFromZipPath({ source_path: name && at(name) })).error_code
  expect([await codeOf(), await codeOf('gone'), await codeOf('a.txt')]).toEqual([
    'invalid_params',
    'not_found',
    'unsupported_format',
  ])
  expect([await codeOf('empty'), await codeOf('two'), await codeOf('evil.zip')]).toEqual([
    'missing_skill_md',
    'missing_skill_md_after_install',
    'install_exception',
  ])
  expect(listed()).toEqual([])

  fake.shell.dialogs.open = async () => [at('two')]
  expect(await skillService.pickImportSource({ mode: 'folder' })).toMatchObject({
    canceled: false,
    name: 'two',
    hasSkillMd: true,
    nameCn: 'B',
  })
})
