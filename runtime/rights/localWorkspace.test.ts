/*
 * Checks which names in a workspace count as belonging to Git. Each name is read first, which must
 * not ask, so the calls counted afterwards come from the write.
 */
import { symlinkSync } from 'node:fs'
import path from 'node:path'
import { expect, test, vi } from 'vitest'
import { newFolder } from '../testing/runtimeChild'
import { createLocalWorkspace } from './localWorkspace'

const cwd = newFolder('task')
const workspace = createLocalWorkspace({ cwd, mode: 'workspace-write', readable: () => [] })
// Where this link leads, no part is called .git, so the name as given has to be looked at too.
symlinkSync('settings', path.join(cwd, '.git'))

test.each([
  ['.git/config', true],
  ['a/.GIT', true],
  ['a/.git/hooks/pre-commit', true],
  ['.gitignore', false],
  ['a.git/notes.md', false],
])('an agent that writes %s needs consent: %s', async (name, isAsked) => {
  const approve = vi.fn(async () => {})
  await workspace.reach(name, 'read', approve)
  expect(approve).not.toHaveBeenCalled()
  await workspace.reach(name, 'write', approve)
  expect(approve).toHaveBeenCalledTimes(isAsked ? 1 : 0)
})
