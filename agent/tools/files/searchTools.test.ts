/*
 * Runs both search tools with the real search program in a small workspace, and checks that each
 * path found is named from the workspace, wherever the search began and however the pattern was
 * written.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { createWorkspace } from '../../workspace'
import type { Call } from '../tool'
import { globTool, grepTool } from './searchTools'

const folder = mkdtempSync(path.join(os.tmpdir(), 'search-'))
mkdirSync(path.join(folder, 'notes/old'), { recursive: true })
// Both files hold the same words at different depths, so only the pattern or the path can keep one
// of them out. A pattern that reaches too far would add a second line and fail the exact
// comparison.
for (const file of ['notes/a.md', 'notes/old/b.txt'])
  writeFileSync(path.join(folder, file), 'a poster')
const workspace = createWorkspace(folder)
const turn = { signal: new AbortController().signal, workspace }

test.each([
  [grepTool, { pattern: 'poster', glob: '*.md' }, 'notes/a.md:1:a poster'],
  [grepTool, { pattern: 'poster', glob: '/workspace/notes/*' }, 'notes/a.md:1:a poster'],
  [grepTool, { pattern: 'poster', path: 'notes/a.md' }, 'notes/a.md:1:a poster'],
  [globTool, { pattern: '*.md', path: 'notes' }, 'notes/a.md'],
  [globTool, { pattern: '/workspace/**/*.md' }, 'notes/a.md'],
  [globTool, { pattern: '/workspace/notes/old/*', path: 'notes' }, 'notes/old/b.txt'],
  [globTool, { pattern: '/notes/*.md' }, 'notes/a.md'],
])('what is found can be read by the name that it has there', async (tool, args, found) => {
  const reach = (name: string) => workspace.reach(name, 'read')
  expect(await tool.run({ args, turn, reach } as unknown as Call)).toBe(found)
})
