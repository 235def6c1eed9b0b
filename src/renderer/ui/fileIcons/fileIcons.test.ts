/*
 * Checks the kind chosen for names, paths and addresses: upper case, double extensions, whole
 * names, both slashes, a query, and names without an extension.
 */
import { expect, test } from 'vitest'
import { getFileIconName } from './fileIconName'

test.each([
  ['report.PDF', 'pdf'],
  ['archive.tar.gz', 'archive'],
  ['main.cc', 'code'],
  ['README', 'markdown'],
  ['README.txt', 'txt'],
  ['Dockerfile.dev', 'unknown'],
  ['/workspace/out/slides.pptx?v=3#p2', 'ppt'],
  ['C:\\work\\a.docx', 'word'],
  ['assets/', 'unknown'],
  ['notes.', 'unknown'],
  ['', 'unknown'],
])('"%s" is drawn as %s', (name, icon) => expect(getFileIconName(name)).toBe(icon))
