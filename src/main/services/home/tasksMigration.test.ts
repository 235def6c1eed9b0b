/*
 * Runs the migration on real folders in a fresh home and judges it by which of the two plan files
 * exist afterwards. Failures enter through the replaceable steps: a rename that throws forces the
 * copy, and a copy that throws leaves a half-filled folder behind.
 */
import { cpSync, existsSync, readFileSync, symlinkSync } from 'node:fs'
import { expect, it } from 'vitest'
import { startInFreshHome } from '../../../shell/fakeHome'

const OLD = '.corvale/tasks/t1/plan.md'
const NEW = 'Corvale/tasks/t1/plan.md'

const otherDisk = () => {
  throw new Error('EXDEV')
}

async function start(files: Record<string, string>) {
  const { at } = await startInFreshHome(files)
  const { migrateTasksDirIfNeeded } = await import('./tasksMigration')
  const where = () => [OLD, NEW].filter((name) => existsSync(at(name)))
  return { at, where, migrate: migrateTasksDirIfNeeded }
}

it('moves the tasks once', async () => {
  const { migrate, where } = await start({ [OLD]: 'plan' })
  migrate()
  expect(where()).toEqual([NEW])
  migrate()
  expect(where()).toEqual([NEW])
})

it('leaves both folders alone when both exist', async () => {
  const { at, migrate } = await start({ [OLD]: 'old', [NEW]: 'new' })
  migrate()
  expect([OLD, NEW].map((name) => readFileSync(at(name), 'utf8'))).toEqual(['old', 'new'])
})

it('tries a copy that broke off again at the next start', async () => {
  const { migrate, where, at } = await start({ [OLD]: 'plan', '.corvale/tasks/t2/x': '' })
  // The link is relative and stays inside the moved tree. Had the copy resolved it to an absolute
  // path, it would point into the old folder, which is deleted once the copy is complete.
  symlinkSync('../t1/plan.md', at('.corvale/tasks/t2/link.md'))
  const breaksOff = (from: string, to: string) => {
    // Copies t1 but not t2 before it throws, so a partial tree exists when the failure arrives.
    cpSync(`${from}/t1`, `${to}/t1`, { recursive: true })
    throw new Error('ENOSPC')
  }
  migrate({ rename: otherDisk, copy: breaksOff })
  expect(where()).toEqual([OLD])
  migrate({ rename: otherDisk })
  expect(where()).toEqual([NEW])
  // The link leads to the new place, not back to the old one.
  expect(readFileSync(at('Corvale/tasks/t2/link.md'), 'utf8')).toBe('plan')
})
