import { expect, test } from 'vitest'
import { skillMd, startSkills } from '../testing/startSkills'
import { resolveStraySlug } from './strayIdentity'

test.each([
  [{ slug: '海报', name: 'My Poster' }, 'x', 'my-poster'],
  [{ name: '海报' }, 'Folder_1', 'folder-1'],
  [{}, '海报', ''],
])('%j in the folder %s is called %j', (identity, folder, slug) => {
  expect(resolveStraySlug(identity, folder)).toBe(slug)
})

test('skills that an agent wrote are taken in once, and never over another', async () => {
  const task = 'data/tasks/t1'
  const { skillService, write, read, meta, at } = await startSkills({
    [`${task}/skill/one/SKILL.md`]: skillMd('One', 'My Skill'),
    [`${task}/skill/one/node_modules/a.js`]: '',
    [`${task}/a/b/c/d/SKILL.md`]: skillMd('Deep', 'deep'),
    [`${task}/a/b/c/d2/e/SKILL.md`]: skillMd('Too deep', 'too-deep'),
    [`${task}/ink/SKILL.md`]: skillMd('Ink', 'ink'),
    [`${task}/storylens/SKILL.md`]: skillMd('Copy', 'storylens'),
    '.corvale/skills/ink/SKILL.md': 'mine',
    '.corvale/skill-tombstones.json': '{"storylens":5}',
    'secret.txt': 'secret',
  })
  const { symlinkSync } = await import('node:fs')
  symlinkSync(at('secret.txt'), at(`${task}/skill/one/secret.txt`))
  const run = () => skillService.importStraySkills({ task_id: 't1' })
  const { imported, skipped } = await run()
  expect([imported.sort(), skipped]).toEqual([
    ['deep', 'my-skill'],
    [{ slug: 'ink', reason: 'exists' }],
  ])
  expect(read('ink/SKILL.md')).toBe('mine')
  expect(meta('my-skill')).toMatchObject({ name: 'My Skill', source: 'stray-import' })
  expect([read('my-skill/secret.txt'), read('my-skill/node_modules')]).toEqual([
    undefined,
    undefined,
  ])
  expect((await run()).imported).toEqual([])

  await skillService.uninstall('my-skill')
  expect((await run()).imported).toEqual([])
  // The clock of files lags some milliseconds behind.
  await new Promise((resolve) => setTimeout(resolve, 20))
  write(`${task}/skill/one/SKILL.md`, skillMd('Again', 'My Skill'))
  expect((await run()).imported).toEqual(['my-skill'])
})
