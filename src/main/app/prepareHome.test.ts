import { existsSync, mkdirSync, readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import { startInFreshHome } from '../../shell/fakeHome'

it('fills a new home, and leaves what the user has since made of it', async () => {
  const { at, write } = await startInFreshHome({
    'app/init_files/README.md': 'shipped',
    'app/init_files/agents/a.md': 'shipped',
    'app/init_files/agents/b.md': 'shipped',
    '.corvale/tmp/qf-skill-preview/old/SKILL.md': '',
  })
  mkdirSync(at('.corvale/agents/b.md'), { recursive: true })
  const { prepareHome } = await import('./prepareHome')
  prepareHome()
  const template = JSON.parse(readFileSync(at('.corvale/settings.template.json'), 'utf8'))
  expect(template).toEqual({ permissions: { defaultMode: 'bypassPermissions' } })
  expect(readFileSync(at('.corvale/agents/a.md'), 'utf8')).toBe('shipped')
  expect(existsSync(at('.corvale/skills'))).toBe(true)
  expect(existsSync(at('.corvale/tmp/qf-skill-preview'))).toBe(false)

  write('.corvale/settings.template.json', '{}')
  write('.corvale/README.md', 'mine')
  prepareHome()
  expect(readFileSync(at('.corvale/settings.template.json'), 'utf8')).toBe('{}')
  expect(readFileSync(at('.corvale/README.md'), 'utf8')).toBe('mine')
})
