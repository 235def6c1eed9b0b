/*
 * Checks archive names built from awkward prefixes, and the sweep on real files in a temporary
 * folder.
 */
import { mkdtempSync, readdirSync, utimesSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { buildArchiveFileName, sweepOldArchives } from './archiveNames'

it('makes a name that every file system takes', () => {
  const date = new Date(2026, 11, 2, 9, 5, 3)
  expect(buildArchiveFileName('CRV: a/b', date)).toBe('CRV_ a_b-20261202-090503.zip')
  expect(buildArchiveFileName('', date)).toBe('app-20261202-090503.zip')
})

it('deletes the oldest archives and nothing else', () => {
  const folder = mkdtempSync(path.join(os.tmpdir(), 'archives-'))
  const archives = [1, 2, 3].map((day) => `a+b-2026120${day}-000000.zip`)
  // Near misses that must stay: one with a further ending, one that 'a+b' would match if it were
  // read as a pattern, and one without a date.
  const others = ['a+b-20261201-000000.zip.7.tmp', 'aab-20261201-000000.zip', 'notes.zip']
  for (const name of [...archives, ...others]) writeFileSync(path.join(folder, name), '')
  // The age counts, not the name.
  archives.forEach((name, index) => utimesSync(path.join(folder, name), 100 - index, 100 - index))
  // The first archive got the latest time, 100, so keeping one deletes the other two, newest
  // first.
  expect(sweepOldArchives(folder, 'a+b', 1).map((file) => path.basename(file))).toEqual([
    archives[1],
    archives[2],
  ])
  expect(readdirSync(folder).sort()).toEqual([archives[0]!, ...others].sort())
})
