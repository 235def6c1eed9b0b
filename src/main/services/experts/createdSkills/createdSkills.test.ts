/*
 * Runs the copying of a task's skills through the expert service, first without force and then
 * with it. The folders stand for one case each: `海报` is new, `same` shares its display name with
 * the stored skill, `other` doesn't, and `ours` is a preset.
 */
import { symlinkSync } from 'node:fs'
import { expect, test } from 'vitest'
import { startSkills } from '../../skills/testing/startSkills'

const TASK = 'Corvale/tasks/2024-01-01-task-1'
const skill = (name: string, text = '') => `---\ndisplay_name: "${name}"\n---\n${text}`

test('skills that came of a task are the user’s own, and take the place of others only when told', async () => {
  const { read, meta, at, listed } = await startSkills({
    'Corvale/tasks/.task-index.json': '{"t": "2024-01-01-task-1"}',
    [`${TASK}/海报/SKILL.md`]: skill('海报'),
    [`${TASK}/same/SKILL.md`]: skill('One', 'new'),
    [`${TASK}/other/SKILL.md`]: skill('Two', 'new'),
    [`${TASK}/ours/SKILL.md`]: skill('Three', 'new'),
    [`${TASK}/two words/SKILL.md`]: skill('x'),
    [`${TASK}/.claude/SKILL.md`]: skill('x'),
    '.corvale/skills/same/SKILL.md': skill('One', 'old'),
    '.corvale/skills/other/SKILL.md': skill('Else', 'old'),
    '.corvale/skills/ours/SKILL.md': skill('Three', 'old'),
    '.corvale/skills/ours/.meta.json': '{"source": "preset"}',
    'secret.txt': 'secret',
  })
  // A link inside a skill's folder: the skill itself is copied, but what the link points to must
  // not get into the store.
  symlinkSync(at('secret.txt'), at(`${TASK}/海报/secret.txt`))
  const { expertService } = await import('../expertService')
  const run = (force?: boolean) =>
    expertService.copyCreatedSkills({ sourceTaskId: 't', targetExpertId: 1, force })

  const first = await run()
  expect(first.copied.sort()).toEqual(['same', '海报'])
  const sourcePath = at(`${TASK}/other`)
  expect(first.conflicts).toEqual([{ slug: 'other', owner: 'existing', sourcePath }])
  expect(meta('海报')).toMatchObject({ slug: '海报', source: 'user' })
  expect(read('海报/secret.txt')).toBeUndefined()
  expect(read('other/SKILL.md')).toContain('old')

  expect((await run(true)).conflicts).toEqual([])
  expect(read('other/SKILL.md')).toContain('new')
  // `ours` has the same display name on both sides and is forced here, and still keeps its old
  // text because its meta says `preset`.
  expect(read('ours/SKILL.md')).toContain('old')
  // `two words` and `.claude` are missing, as `SKILL_NAME` admits neither a space nor a dot.
  expect(listed()).toEqual(['other', 'ours', 'same', '海报'])
})
