/*
 * Pins down which path is taken from an answer, and when a path counts as a listed file.
 */
import { expect, test } from 'vitest'
import { pathMatchesItem, sanitizePreviewPath } from './paths'

test.each([
  ['file://D:\\ws…a\\report.md', 'report.md'],
  ['file://D:\\ws…', null],
  ['agent://out/%E6%8A%A5%E5%91%8A.md', 'out/报告.md'],
  ['a%20b.txt', 'a%20b.txt'],
  ['', null],
])('an answer that names %s means %s', (named, path) => {
  // With "ws…a\report.md" only "report.md" is kept after the ellipsis; "ws…" leaves nothing with a
  // dot, so null.
  expect(sanitizePreviewPath(named)).toBe(path)
})

test.each([
  ['a\\b.txt', 'a/b.txt', true],
  ['docs/a.md', '/workspace/docs/a.md', true],
  ['x/readme.md', 'y/readme.md', true],
  ['readme.md', 'my-readme.md', false],
  ['docs', 'docs/', false],
  ['', 'a', false],
])('%s and %s: %s', (listed, wanted, isSame) => {
  expect(pathMatchesItem(listed, wanted)).toBe(isSame)
})
