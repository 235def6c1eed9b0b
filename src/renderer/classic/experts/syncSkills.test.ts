// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { createExpertSkillSync } from './expertSkillSync'
import { syncSkills } from './syncSkills'

const api = {
  getLocalSkillVersions: vi.fn(),
  installSkillLocal: vi.fn(),
  writeLog() {},
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.spyOn(console, 'log').mockImplementation(() => {})
  api.installSkillLocal.mockResolvedValue({ success: true })
  api.getLocalSkillVersions.mockResolvedValue({
    known: { version: '1.2', package_url: 'p', source: 'url' },
    preset: { version: '1.0', package_url: 'p', source: 'preset' },
  })
  Object.assign(window, { api })
})

test.each([
  ['known', '1.2', 'q', 'skip', 'skip'],
  ['known', '1.3', 'q', 'update', 'update'],
  ['known', '', 'p', 'skip', 'update'],
  ['known', '', 'q', 'update', 'update'],
  ['preset', '1.3', 'q', 'skip', 'update'],
  ['expert-distillation', '1.0', 'q', 'skip', 'install'],
  ['new', '1.0', 'q', 'install', 'install'],
])(
  '%s %s from %s: %s, and when forced %s',
  async (skill_slug, version, package_url, ...actions) => {
    const skill = { skill_slug, version, package_url }
    for (const [index, forceUpdate] of [false, true].entries()) {
      const { details } = await syncSkills([skill, { ...skill, package_url: 'x' }], { forceUpdate })
      expect(details).toMatchObject([{ action: actions[index], success: true }])
    }
  },
)

test('a skill that can not be installed stops no other, and an expert rests after a run', async () => {
  const sync = createExpertSkillSync()
  const skills = ['none', 'bad', 'good'].map((skill_slug) => ({
    skill_slug,
    package_url: skill_slug === 'none' ? '' : 'q',
  }))
  api.installSkillLocal.mockRejectedValueOnce(new Error('offline'))
  const [first, shared] = await Promise.all([
    sync.syncSkillsInBackground(7, skills),
    sync.ensureSkillsSynced('7', skills),
  ])
  expect(first).toMatchObject({ total: 3, skipped: 0, succeeded: 1, failed: 2 })
  expect(first.details.map(({ error }) => error)).toEqual([
    '缺少 package_url',
    'offline',
    undefined,
  ])
  expect(shared).toBe(first)
  expect((await sync.syncSkillsInBackground(7, skills)).total).toBe(0)
  expect((await sync.ensureSkillsSynced(7, skills)).total).toBe(3)
})
