/*
 * Pins how a recorded path is matched to a listed file: by its exact place first, then by name,
 * preferring the file that shares the most names counted from the end. On a local task that is
 * enough, while in the cloud a file elsewhere must also fit what was last seen of it. The last
 * test covers when a missing file may be called absent.
 */
import { expect, test } from 'vitest'
import { createWorkspaceListing } from './workspaceListing'

/**
 * The index becomes the mtime, so a path given later counts as newer, and each size is 7.
 */
const list = (isLocal: boolean, ...paths: string[]) =>
  createWorkspaceListing(
    paths.map((path, index) => ({ path, size: 7, mtime: index })),
    isLocal,
  )

test.each([
  ['a folder that was renamed', 'posters/a/n.md', ['final/a/n.md', 'final/b/n.md'], 'final/a/n.md'],
  ['a folder that the agent got wrong', 'wrong/notes.md', ['notes.md'], 'notes.md'],
  ['one of two files of a name', 'x/notes.md', ['a/notes.md', 'b/notes.md'], undefined],
  ['the newest that ends alike', 'b/n.md', ['a/b/n.md', 'c/b/n.md'], 'c/b/n.md'],
  ['a file at the top, not one of its name', 'n.md', ['a/n.md', 'n.md'], 'n.md'],
  ['a file in another letter case', 'Docs/N.md', ['docs/n.md', 'a/n.md'], 'docs/n.md'],
  ['nothing that tools left behind', 'n.md', ['node_modules/n.md'], undefined],
  ['a file that is gone', 'notes.md', ['other.md'], undefined],
])('a recorded path means %s', (_, recorded, listed, found) => {
  // Only the recorded path carries the workspace root, so both spellings have to normalise to one
  // key.
  const file = list(true, ...listed).match(`/workspace/${recorded}`)
  expect(file?.path).toBe(found)
})

// Here b/notes.md has mtime 0 and c/notes.md has 1, so only b fits the state seen. A bare name
// without a seen size is matched whole by both, and the newer c wins.
test.each([
  ['as it was', 'a/notes.md', { size: 7, mtime: 0 }, [], 'b/notes.md'],
  ['taken for another path', 'a/notes.md', { size: 7, mtime: 0 }, ['b/notes.md'], undefined],
  ['of another time', 'a/notes.md', { size: 7, mtime: 5 }, [], undefined],
  ['never seen before', 'a/notes.md', {}, [], undefined],
  ['called so in a text', 'notes.md', {}, [], 'c/notes.md'],
])('in the cloud a file elsewhere is %s', (_, path, seen, taken, found) => {
  const files = list(false, 'b/notes.md', 'c/notes.md')
  expect(files.match(path, seen, new Set(taken))?.path).toBe(found)
})

test('a listing that was cut short tells only of folders that it had read to their end', () => {
  const icons = Array.from({ length: 3_000 }, (_, index) => `icons/${index}.svg`)
  // Dropping one icon for there.md keeps the total at 3,000 files.
  const cut = list(false, 'there.md', ...icons.slice(1))
  const has = (...paths: string[]) => paths.map((path) => cut.has(path))
  expect(has('there.md', 'gone.md', 'icons/gone.svg', 'icons/a/gone.svg')).toEqual([
    true,
    false,
    null,
    null,
  ])
  // With a single file listed, the same kind of missing path gets a firm false instead of null.
  expect(list(false, 'there.md').has('icons/gone.svg')).toBe(false)
})
