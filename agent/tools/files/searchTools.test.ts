import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import type { Call } from '../tool'
import { globTool, grepTool } from './searchTools'

const workspace = mkdtempSync(path.join(os.tmpdir(), 'search-'))
mkdirSync(path.join(workspace, 'notes'))
writeFileSync(path.join(workspace, 'notes/a.md'), 'a poster')
const turn = { signal: new AbortController().signal }
const reach = async (name: string) => path.resolve(workspace, name)

test.each([
  [grepTool, 'poster', undefined, 'notes/a.md:1:a poster'],
  [grepTool, 'poster', 'notes', 'notes/a.md:1:a poster'],
  [grepTool, 'poster', 'notes/a.md', 'notes/a.md:1:a poster'],
  [globTool, '*.md', 'notes', 'notes/a.md'],
])(
  'what is found can be read by the name that it has there',
  async (tool, pattern, name, found) => {
    const args = { pattern, ...(name && { path: name }) }
    expect(await tool.run({ args, turn, reach } as unknown as Call)).toBe(found)
  },
)
