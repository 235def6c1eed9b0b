/*
 * Checks that files are found despite letter case, a leading slash or an encoded blank.
 */
import { expect, test } from 'vitest'
import { findNamed, isInFolder } from './findNamed'

const FILES = ['workspace/posters/One.png', 'workspace/a%20b.md', 'workspace/README.md']

// Names are compared with a slash in front, so "one.png" fits the end of a path but "ne.png"
// doesn't.
test.each([
  ['readme.MD', 'workspace/README.md'],
  ['/workspace/a b.md', 'workspace/a%20b.md'],
  ['one.png', 'workspace/posters/One.png'],
  ['ne.png', undefined],
])('%s means %s', (name, path) => expect(findNamed(FILES, name)).toBe(path))

// A folder has to match up to its closing slash: "/poster/" isn't in "/workspace/posters/one.png".
test.each([
  ['posters/', 1],
  ['/workspace/Posters', 1],
  ['poster', 0],
])('the folder %s holds %i', (name, count) =>
  expect(FILES.filter((path) => isInFolder(path, name))).toHaveLength(count),
)
