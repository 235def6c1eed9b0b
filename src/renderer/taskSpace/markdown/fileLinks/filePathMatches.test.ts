/*
 * Fixes which parts of a text count as files or folders, and that the search stays quick on
 * repetitive input.
 */
import { expect, test } from 'vitest'
import { findDirPathMatches, findFilePathMatches } from './filePathMatches'

// Chinese letters are letters to the pattern, so 生成了 joins the name when no blank parts them. In
// a.md.bak the ending is unlisted, and main.c has one of a single letter, which the pattern
// refuses.
test.each([
  ['生成了 report.pdf（final）', ['report.pdf']],
  ['生成了report.pdf', ['生成了report.pdf']],
  ['/Users/x/test.pptx', ['/Users/x/test.pptx']],
  ['x=1/a.png', ['/a.png']],
  ['https://e.x/a.png then b.png', ['b.png']],
  ['archive.tar.gz and notes.MD', ['archive.tar.gz', 'notes.MD']],
  ['a.md.bak or a.md. or main.c or 《a.md》', []],
])('%j names the files %j', (text, files) =>
  expect(findFilePathMatches(text).map(({ match }) => match)).toEqual(files),
)

test('folders are told from prose with slashes', () => {
  const find = (text: string) => findDirPathMatches(text).map(({ match }) => match)
  expect(find('/home/u/src/main.c')).toEqual(['/home/u/src/main.c'])
  expect(find('C:\\Users\\x\\a.docx')).toEqual(['C:\\Users\\x\\a.docx'])
  expect(find('https://a.b/c/d/ and 甲/乙/丙/')).toEqual([])
})

test('a long run of odd signs takes no longer', () => {
  // Of the processor, since a busy machine leaves a test waiting.
  const started = process.cpuUsage()
  // The texts are 18001 characters long, just short enough to be searched at all; longer ones
  // would return at once and prove nothing.
  for (const part of ['a.', 'a/', './', 'a-', '/a']) findFilePathMatches(part.repeat(9_000) + '!')
  expect(process.cpuUsage(started).user).toBeLessThan(8_000_000)
})
