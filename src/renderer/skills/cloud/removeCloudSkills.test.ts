// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import type { RuntimeUpdateReply, RuntimeUpdateRequest } from '../../../shared/hostServices'
import { getInstalledSlugs, rememberInstalledSlugs } from '../delivery/skillInstallCache'
import { getCachedSkillPackageUrl, rememberSkillPackageUrl } from './packageUrls'
import { removeCloudSkillVersions } from './removeCloudSkills'

const ROOT = '/root/.spindrel/skills'
const skill = (slug: string) => ({ slug, name: slug.toUpperCase() })
/** What the sandbox holds; a folder goes only by its own name. */
let folders = new Set<string>()
/**
 * A test sets this to an empty string to stand for a user without a sandbox.
 */
let sandboxId = 'box'
const cleared: string[] = []

/**
 * For 'stuck' the answer is a success although the folder stays, so only the listing made
 * afterwards can reveal it.
 */
const updateRuntime = vi.fn(
  async ({ mode, skills = [] }: RuntimeUpdateRequest): Promise<RuntimeUpdateReply> => {
    // Skills must be sent one by one with the removal mode; a mismatch throws here and comes back
    // from the code under test as `request_failed`.
    expect([mode, skills.length]).toEqual([3, 1])
    const { skill_slug } = skills[0]!
    if (skill_slug !== 'stuck') folders.delete(skill_slug)
    return { apply_status: 1 }
  },
)

beforeEach(() => {
  updateRuntime.mockClear()
  cleared.length = 0
  sandboxId = 'box'
  // 'other' keeps the listing from being empty, which would count as no answer and hide leftovers.
  folders = new Set(['other'])
  const sandbox = {
    updateRuntime,
    getUserSandboxId: async () => sandboxId,
    initSession: async () => ({ sandboxId }),
    disconnect: async () => {},
    // The folder name is taken from the first segment after the root, so one file in each folder
    // is enough to make it visible.
    listSandboxFiles: async () => [...folders].map((name) => ({ path: `${ROOT}/${name}/a.md` })),
  }
  const clearCloudSynced = async ({ skill_slug }: { skill_slug: string }) =>
    void cleared.push(skill_slug)
  Object.assign(window, { api: { sandbox, skill: { clearCloudSynced } } })
})

// 'my-skill' and 'My_Skill' both normalize to 'myskill'. The first request leaves that folder
// alone, the listing finds it, and a further request under its own name removes it. 'stuck' is
// spelled like its slug, so it gets no second request and is reported as failed.
test('folders that are spelled differently go too, and one that stays is told', async () => {
  folders = new Set(['My_Skill', 'plain', 'stuck', 'other'])
  rememberInstalledSlugs('box', ['plain'])
  rememberSkillPackageUrl('plain', 'https://storage.test/plain.zip')
  const done: number[] = []
  const skills = ['my-skill', 'plain', 'stuck'].map(skill)
  const result = await removeCloudSkillVersions(skills, (count) => done.push(count))
  expect(result).toEqual({
    removed: ['my-skill', 'plain'],
    failed: [{ skill: skill('stuck'), code: 'cleanup_failed', reason: '' }],
    noSandbox: false,
  })
  // Progress counts the three skills asked for, not the additional request for the misspelled
  // folder.
  expect([[...folders], cleared, done]).toEqual([['stuck', 'other'], result.removed, [1, 2, 3]])
  expect([getInstalledSlugs('box'), getCachedSkillPackageUrl('plain')]).toEqual([[], undefined])
})

// Status 2 means that the delivery of the remaining skills failed, so the removal still holds and
// nothing is expected in `failed`; status 3 is a refusal.
test.each<[string, RuntimeUpdateReply | Error, string | undefined]>([
  ['refused', { apply_status: 3, failed_reason: 'why' }, 'not_applied: why'],
  ['half done', { apply_status: 1, cleanup_failed_slugs: ['a'] }, 'cleanup_failed: '],
  ['lost', new Error('offline'), 'request_failed: offline'],
  ['held, though the others weren’t delivered again', { apply_status: 2 }, undefined],
])('a removal that is %s', async (_case, reply, expected) => {
  updateRuntime.mockImplementationOnce(async () => {
    if (reply instanceof Error) throw reply
    return reply
  })
  const { failed } = await removeCloudSkillVersions([skill('a')])
  expect(failed.map(({ code, reason }) => `${code}: ${reason}`)[0]).toBe(expected)
  // The local mark of a skill goes only when its removal held; otherwise it must stay.
  expect(cleared).toEqual(expected ? [] : ['a'])
})

// Skills count as removed here without any request to the runtime, since no sandbox could hold
// them.
test('without a sandbox only the marks go', async () => {
  sandboxId = ''
  expect(await removeCloudSkillVersions([skill('a')])).toMatchObject({ noSandbox: true })
  expect([cleared, updateRuntime.mock.calls]).toEqual([['a'], []])
})
