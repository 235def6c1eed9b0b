/*
 * Runs the collector on temporary folders whose files have chosen sizes, and checks what is taken
 * and how the rest is counted. The cases cover age, size, ending, links, a missing root, the total
 * budget and the depth of the walk.
 */
import {
  mkdirSync,
  mkdtempSync,
  symlinkSync,
  truncateSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { collectLogFiles } from './collectLogFiles'

const MIB = 1024 * 1024

/** Files by relative path and size; none of them takes room on the disk. */
function folderWith(files: Record<string, number>): string {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'logs-'))
  for (const [name, size] of Object.entries(files)) {
    const file = path.join(folder, name)
    mkdirSync(path.dirname(file), { recursive: true })
    writeFileSync(file, '')
    // Truncating to a larger size extends the file, so that limits of 50 MiB can be tested without
    // writing the data.
    truncateSync(file, size)
  }
  return folder
}

it('leaves what is too old, too large or of another kind, and counts it', () => {
  const absDir = folderWith({
    'corvale.log': 5,
    'corvale-2026-12-21.old.LOG': 50 * MIB,
    'large.log': 50 * MIB + 1,
    'old.log': 5,
    'chat-replay-diag.log.1': 5,
    'sub/deep.log': 5,
  })
  // File times are given in seconds here, not milliseconds; eight days lie just beyond the default
  // of seven.
  const eightDaysAgo = Date.now() / 1000 - 8 * 24 * 60 * 60
  utimesSync(path.join(absDir, 'old.log'), eightDaysAgo, eightDaysAgo)
  // A link is neither a file nor a folder to the walk, so it is passed over and shows in no
  // counter.
  symlinkSync('corvale.log', path.join(absDir, 'link.log'))
  const missing = path.join(absDir, 'missing')
  const found = collectLogFiles([
    { absDir, zipPrefix: 'logs' },
    { absDir: missing, zipPrefix: 'none' },
  ])
  // Endings are compared in lower case and a size equal to the limit is still allowed, so the
  // '.LOG' file of exactly 50 MiB stays.
  expect(found.files.map(({ zipPath }) => zipPath).sort()).toEqual([
    'logs/corvale-2026-12-21.old.LOG',
    'logs/corvale.log',
  ])
  // The one skipped by type is 'chat-replay-diag.log.1'; 'sub/deep.log' is not counted, as its
  // folder is never entered.
  expect(found).toMatchObject({
    totalBytes: 50 * MIB + 5,
    skippedByAge: 1,
    skippedBySize: 1,
    skippedByType: 1,
    rootErrors: [{ dir: missing, error: expect.stringContaining('ENOENT') }],
  })
})

it('passes over a file that the budget has no room for and takes a smaller one after it', () => {
  const large = folderWith({ 'a.log': 6, 'b.log': 6 })
  const small = folderWith({ 'c.log': 4 })
  const roots = [large, small].map((absDir) => ({ absDir, zipPrefix: 'logs' }))
  // The first 6 bytes fit, the next would make 12 and is skipped, and the last 4 bring the total
  // to exactly 10.
  const { totalBytes, skippedByBudget } = collectLogFiles(roots, { maxTotalBytes: 10 })
  expect([totalBytes, skippedByBudget]).toEqual([10, 1])
})

it('walks as deep as a folder allows', () => {
  const absDir = folderWith({ 'a/b/c.jsonl.zstd': 1, 'a/b/c/d.jsonl': 1 })
  const extensions = ['.jsonl.zstd', '.jsonl']
  // The root is level 1, 'a' level 2 and 'b' level 3, so the folder 'c' below it is not entered.
  const { files } = collectLogFiles([{ absDir, zipPrefix: 'sessions', extensions, maxDepth: 3 }])
  expect(files.map(({ zipPath }) => zipPath)).toEqual(['sessions/a/b/c.jsonl.zstd'])
})
