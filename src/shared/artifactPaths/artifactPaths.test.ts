import { expect, test } from 'vitest'
import {
  isArtifactNoisePath,
  isCoveredByListing,
  isDiffableChangeFile,
  isPlausibleArtifactName,
  isSameArtifactFile,
  isWorkspaceScopedPath,
  normalizeArtifactPath,
  toCacheRelPath,
} from '.'

test.each([
  ['/workspace/a.txt', 'a.txt'],
  ['./workspace/a.txt', 'a.txt'],
  ['file:///workspace/a%20b.png', 'a b.png'],
  ['agent://workspace/x.md', 'x.md'],
  ['\\workspace\\out\\a.png', 'out/a.png'],
  ['%zz.txt', '%zz.txt'],
])('%s has the key %s', (path, key) => {
  expect(normalizeArtifactPath(path)).toBe(key)
})

test('the cached copy keeps the name as it was written', () => {
  expect(toCacheRelPath('/workspace/out/a%20b.png')).toBe('out/a%20b.png')
})

test.each([
  ['a.png', '/workspace/out/a.png', true],
  ['out/a.png', 'in/a.png', false],
  ['out/a.png', 'x/out/a.png', false],
  ['A.png', 'a.png', false],
  ['', '', false],
])('%j and %j are one file: %s', (one, other, same) => {
  expect(isSameArtifactFile(one, other)).toBe(same)
  expect(isSameArtifactFile(other, one)).toBe(same)
})

test.each([
  ['/workspace', true],
  ['out/x', true],
  ['/workspace/a/../x', true],
  ['agent://workspace/x', true],
  ['/workspaces/x', false],
  ['/workspace/../x', false],
  ['../x', false],
  ['a/%2e%2e/../x', false],
  ['file:///tmp/x.png', false],
  ['agent://root/x', false],
  ['', false],
])('%j lies in the workspace: %s', (path, isInside) => {
  expect(isWorkspaceScopedPath(path)).toBe(isInside)
})

test.each([
  ['a.png, .jpg', false],
  ['dir/.env', false],
  ['dir/', false],
  ['report.pdf', true],
])('%j can be a file: %s', (name, isPlausible) => {
  expect(isPlausibleArtifactName(name)).toBe(isPlausible)
})

test.each([
  ['.chrome-tmp/Default/index', true],
  ['node_modules/a/b.py', true],
  ['task-file://workspace/.git/config', true],
  ['Default/LOCK', true],
  ['b.LOCK', true],
  ['Local State', true],
  ['.DS_Store', true],
  ['build', false],
  ['index.htm', false],
  ['notes/index.md', false],
  ['', false],
])('%j is noise: %s', (path, isNoise) => {
  expect(isArtifactNoisePath(path)).toBe(isNoise)
})

test.each([
  ['Makefile', true],
  ['x/.gitignore', true],
  ['src/A.TS', true],
  ['src/Makefile', false],
  ['a.png', false],
])('%j shows its changes by line: %s', (path, isDiffable) => {
  expect(isDiffableChangeFile(path)).toBe(isDiffable)
})

test('a file is gone only when the listing would have named it', () => {
  const isCovered = (path: string, count: number) => isCoveredByListing(path, count, false)
  expect(isCovered('/workspace/out/a.png', 12)).toBe(true)
  expect(isCovered('a/b/c/d/e/f.txt', 12)).toBe(true)
  expect(isCovered('a/b/c/d/e/f/g.txt', 12)).toBe(false)
  expect(isCovered('attachments/a.png', 12)).toBe(false)
  expect(isCovered('app/local-project/a.ts', 12)).toBe(false)
  expect(isCoveredByListing('app/local-project/a.ts', 12, true)).toBe(true)
  for (const full of [2_000, 3_000]) expect(isCovered('a.png', full)).toBe(false)
  expect(isCovered('a.png', 2_500)).toBe(true)
})
