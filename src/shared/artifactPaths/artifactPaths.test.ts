/*
 * Pins how workspace paths are spelled, scoped, filtered and looked up in a listing. Tables hand
 * single paths to one function each and compare the answer. The last test builds listings by size
 * instead, because a full listing proves less about absent files than a short one.
 */
import { expect, test } from 'vitest'
import {
  isArtifactNoisePath,
  isCoveredByListing,
  isDiffableChangeFile,
  isPlausibleArtifactName,
  isWorkspaceScopedPath,
  normalizeArtifactPath,
  pathOfLink,
} from '.'

// Escapes are decoded only behind a scheme, so the bare `/workspace/a%20b.png` keeps its `%20`.
// Backslashes must become slashes before the prefix is cut, or `\workspace\out\a.png` would keep
// it.
test.each([
  ['/workspace/a.txt', 'a.txt'],
  ['./workspace/a.txt', 'a.txt'],
  ['file:///workspace/a%20b.png', 'a b.png'],
  ['agent://workspace/x.md', 'x.md'],
  ['\\workspace\\out\\a.png', 'out/a.png'],
  ['sandbox:/workspace/100%25 %E5%9B%BE.png', '100% 图.png'],
  ['/workspace/a%20b.png', 'a%20b.png'],
])('%s has the key %s', (path, key) => {
  expect(normalizeArtifactPath(path)).toBe(key)
})

// Decoding happens once: `%2520` gives `%20`, and a lone `%` stays.
test.each([
  ['/workspace/%E6%8A%A5%E5%91%8A%20100%.md', '/workspace/报告 100%.md'],
  ['file:///workspace/a%2520b.md', '/workspace/a%20b.md'],
  ['file:///C:/a.md', 'C:/a.md'],
  ['sandbox:/workspace/Makefile', '/workspace/Makefile'],
  ['posters/', 'posters/'],
  ['report.pdf?x=1#page=2.5', 'report.pdf'],
  ['Makefile#L3', 'Makefile'],
  ['C#.md', 'C#.md'],
  ['v1.2/why?.md#because', 'v1.2/why?.md'],
  ['#note', undefined],
  ['//e.x/a.md', undefined],
  ['mailto:a@e.x', undefined],
  ['https://e.x/a.md', undefined],
])('a link to %s means %s', (link, path) => {
  expect(pathOfLink(link)).toBe(path)
})

// The comparison ends both sides with a slash, so `/workspace` itself is inside and
// `/workspaces/x` is not.
test.each([
  ['/workspace', true],
  ['out/x', true],
  ['/workspace/a/../x', true],
  ['agent://workspace/x', true],
  ['/workspaces/x', false],
  ['/workspace/../x', false],
  ['../x', false],
  ['file:///workspace/%2e%2e/x', false],
  ['100%2e%2e/x', true],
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
  ['~$report.docx', true],
  ['build', false],
  ['index.htm', false],
  ['notes/index.md', false],
  ['', false],
])('%j is noise: %s', (path, isNoise) => {
  expect(isArtifactNoisePath(path)).toBe(isNoise)
})

// Without a dot the whole path is looked up, folders included: `makefile` is in the set,
// `src/makefile` is not.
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
  const listing = (count: number) =>
    Array.from({ length: count }, (_, index) => ({ path: `/workspace/out/${index}.txt` }))
  const isCovered = (path: string, count = 12) => isCoveredByListing(path, listing(count), false)
  expect(isCovered('/workspace/out/a.png')).toBe(true)
  // Five folders are fewer than the six levels read; the next path has six.
  expect(isCovered('a/b/c/d/e/f.txt')).toBe(true)
  expect(isCovered('a/b/c/d/e/f/g.txt')).toBe(false)
  expect(isCovered('attachments/a.png')).toBe(false)
  expect(isCovered('app/local-project/a.ts')).toBe(false)
  expect(isCoveredByListing('app/local-project/a.ts', listing(12), true)).toBe(true)
  // At 3,000 files a cloud listing is full. Its last file lies one folder deep, so only files at
  // the top, with no folder, are covered.
  expect(isCovered('out/a.png', 3_000)).toBe(false)
  expect(isCovered('a.png', 3_000)).toBe(true)
  expect(isCoveredByListing('out/a.png', listing(2_000), true)).toBe(false)
})
