/*
 * Runs the rollback, the skill clean-up and the move to a new sandbox against fake hosts, and
 * compares which resets ran and in what order. Each fake reset only writes a word into a list, so
 * an empty list proves that a failed call left the task's state alone.
 */
import { expect, test, vi } from 'vitest'
import type { RecreateOutcome, RecreateRequest } from '../../../../shared/hostServices'
import { createNewSandbox } from './createNewSandbox'
import { applySkillStateForRecreateResult, restoreSandboxVersion } from './restoreSandboxVersion'

const request = { sandboxId: 'sbx', checkpointId: 'c1' } as RecreateRequest

/** What was done to the task's state when the host answers so. */
async function restoreWith(answer: () => Promise<Partial<RecreateOutcome>>) {
  const done: string[] = []
  // A rejection is turned into a result whose kind is the error's code. This keeps the two
  // failures apart: `restore_unsupported` is answered as `unsupported`, while `restore_timeout` is
  // thrown on and shows up under its own code.
  const result = await restoreSandboxVersion(request, {
    recreateSession: answer as () => Promise<RecreateOutcome>,
    resetLocalSession: () => void done.push('session'),
    clearSkillState: () => void done.push('skills'),
  }).catch((error: { code: string }) => ({ kind: error.code, skillsLost: false }))
  return [result.kind, result.skillsLost, ...done]
}

/**
 * Gives a function, so the rejected promise arises only once the test calls it; made while the
 * table is built, it would reject with nobody listening.
 */
const fail = (code: string) => () => Promise.reject(Object.assign(new Error(), { code }))

test.each([
  [async () => ({ action: 'RESTORED' as const }), ['restored', false, 'session']],
  [
    async () => ({ action: 'RECREATED' as const, skillsLost: true }),
    ['recreated', true, 'session', 'skills'],
  ],
  [fail('restore_unsupported'), ['unsupported', false]],
  [fail('restore_timeout'), ['restore_timeout', false]],
])(
  'a rollback resets what it has made stale, and nothing when it fails (%#)',
  async (answer, done) => {
    expect(await restoreWith(answer)).toEqual(done)
  },
)

test('skills are forgotten when the sandbox no longer holds them', () => {
  const clear = vi.fn()
  const apply = (kind: 'restored' | 'recreated', skillsLost: boolean) =>
    applySkillStateForRecreateResult({ kind, skillsLost }, clear).cleared
  expect([apply('restored', false), apply('restored', true), apply('recreated', false)]).toEqual([
    false,
    true,
    true,
  ])
  // Two of the three calls clear: a lost skill or a recreated sandbox is enough by itself.
  expect(clear).toHaveBeenCalledTimes(2)
})

test.each([
  ['refuses', () => Promise.reject(new Error('away')), []],
  ['agrees', async () => ({ ok: true }), ['session', 'skills', 'turns']],
])('a task whose host %s to give it a new sandbox forgets: %#', async (_how, answer, forgotten) => {
  const done: string[] = []
  const note = (what: string) => () => void done.push(what)
  const rebuilt = createNewSandbox('t1', {
    resetSandboxForSession: answer,
    resetLocalSession: note('session'),
    clearSkillState: note('skills'),
    resetStore: note('turns'),
  })
  // The refusing host makes this reject too; the rejection is swallowed because only the list of
  // resets matters here.
  await rebuilt.catch(() => {})
  expect(done).toEqual(forgotten)
})
