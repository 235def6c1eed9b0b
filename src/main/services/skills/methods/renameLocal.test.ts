import { expect, test, vi } from 'vitest'
import { skillMd, startSkills } from '../testing/startSkills'

/** Both names reach one folder, as on disks that don't tell letter cases apart. */
const onDisk = (name: unknown) => String(name).replace(/Draw$/, 'draw')

test('a skill survives a change of letter case alone', async () => {
  vi.doMock('node:fs', async (original) => {
    const fs = await original<typeof import('node:fs')>()
    return {
      ...fs,
      existsSync: (name: string) => fs.existsSync(onDisk(name)),
      statSync: (name: string, options: object) => fs.statSync(onDisk(name), options),
    }
  })
  vi.doMock('node:fs/promises', async (original) => {
    const fs = await original<typeof import('node:fs/promises')>()
    return { ...fs, rename: (from: string, to: string) => fs.rename(onDisk(from), onDisk(to)) }
  })
  const { skillService, read } = await startSkills({
    '.corvale/skills/draw/SKILL.md': skillMd('Draws'),
  })
  const request = { old_slug: 'draw', new_slug: 'Draw' }
  expect(await skillService.renameLocal(request)).toEqual({ success: true })
  expect(read('draw/SKILL.md')).toBe(skillMd('Draws'))
})
