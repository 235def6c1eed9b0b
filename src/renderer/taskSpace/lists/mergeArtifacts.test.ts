/*
 * Checks how recorded files are held against a listing of the workspace: which artifacts stay and
 * under which path, and which changes count as missing. Small helpers build the items and listings
 * from bare paths, so a case needs only a few names.
 */
import { expect, test } from 'vitest'
import { createWorkspaceListing } from '../files/workspaceListing'
import type { ArtifactStoreItem } from '../types'
import { markMissingItems, mergeArtifacts } from './mergeArtifacts'

const item = (path: string, more: Partial<ArtifactStoreItem> = {}): ArtifactStoreItem => ({
  path,
  name: path.split('/').pop()!,
  kind: 'artifact',
  lastOp: 'create',
  ...more,
})
/**
 * The index serves as mtime, so the path given last is the newest; the case with two files that
 * end alike rests on this.
 */
const listing = (...paths: string[]) =>
  createWorkspaceListing(
    paths.map((path, index) => ({ path: `workspace/${path}`, mtime: index })),
    false,
  )
const merged = (recorded: string, ...listed: string[]) =>
  mergeArtifacts([item(recorded)], listing(...listed)).map(({ path }) => path)

// A lone notes.md is taken for wrong/notes.md, but with two of that name in other folders the
// choice is open, and the recorded path stays.
test.each([
  ['a folder that the agent got wrong', 'wrong/notes.md', ['notes.md'], ['workspace/notes.md']],
  ['one of two files of a name', 'x/notes.md', ['a/notes.md', 'b/notes.md'], ['x/notes.md']],
  ['the newest that ends alike', 'b/n.md', ['a/b/n.md', 'c/b/n.md'], ['workspace/c/b/n.md']],
  [
    'an escaped address',
    'file:///workspace/%E6%8A%A5.md',
    ['报.md'],
    ['file:///workspace/%E6%8A%A5.md'],
  ],
  ['another name', 'a%20b.md', ['a b.md'], []],
  ['a file that is gone', 'notes.md', ['other.md'], []],
  ['a file deeper than listings go', 'a/b/c/d/e/f/g.md', ['other.md'], ['a/b/c/d/e/f/g.md']],
  ['a file in a folder that none enters', 'attachments/a.md', ['other.md'], ['attachments/a.md']],
])('the list of artifacts and %s', (_, recorded, listed, shown) => {
  expect(merged(recorded, ...listed)).toEqual(shown)
})

test('a listing that was cut off takes no file away', () => {
  // A listing of this length counts as cut off, so a file that it lacks may still exist.
  const full = listing(...Array.from({ length: 3_000 }, (_, index) => `${index}.txt`))
  expect(mergeArtifacts([item('notes.md')], full)).toHaveLength(1)
  expect(markMissingItems([item('notes.md')], full)[0]!.missing).toBeFalsy()
})

test('one file that was recorded in two ways shows once, and no listing adds to what was recorded', () => {
  const items = [item('report.md'), item('/workspace/report.md')]
  expect(mergeArtifacts(items, listing('report.md', 'another.md'))).toHaveLength(1)
})

test('a name out of the answer counts only when there is such a file', () => {
  const named = [item('plan.md', { source: 'text-fallback' })]
  // Without a listing nothing bears the name out, so the item is dropped.
  expect(mergeArtifacts(named, null)).toEqual([])
  expect(mergeArtifacts(named, listing('plan.md'))).toHaveLength(1)
})

test('a file that was removed does not become another one of its name', () => {
  const items = [item('a/notes.md'), item('b/notes.md'), item('c/notes.md')]
  for (const left of [['b/notes.md'], ['b/notes.md', 'c/notes.md']]) {
    const files = listing(...left)
    const shown = markMissingItems(items, files).filter(({ missing }) => !missing)
    expect(shown.map(({ path }) => path)).toEqual(left)
    // Alone, a/notes.md would be taken for the one notes.md that is left, as in the first row
    // above. The third argument tells that b/notes.md is a recorded file of its own, so nothing
    // shows.
    expect(mergeArtifacts(items.slice(0, 1), files, items)).toEqual([])
  }
})
