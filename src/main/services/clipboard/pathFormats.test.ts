import { expect, it } from 'vitest'
import { parseFilenamePlist, parseHDrop, parseUriList } from './pathFormats'

function dropFiles(start: number, isWide: boolean, names: string): Buffer {
  const head = Buffer.alloc(20)
  head.writeUInt32LE(start, 0)
  head.writeUInt32LE(isWide ? 1 : 0, 16)
  return Buffer.concat([head, Buffer.from(names, isWide ? 'utf16le' : 'latin1')])
}

it.each([
  [dropFiles(20, true, 'C:\\é.png\0C:\\b.txt\0\0'), ['C:\\é.png', 'C:\\b.txt']],
  [dropFiles(20, false, 'C:\\a.png\0\0'), ['C:\\a.png']],
  [dropFiles(99, true, 'C:\\a.png\0\0'), []],
  [Buffer.alloc(19), []],
])('reads the dropped files of Windows: case %#', (data, paths) =>
  expect(parseHDrop(data)).toEqual(paths),
)

const BINARY_LIST = Buffer.from(
  'YnBsaXN0MDCiAQJvEBIALwBVAHMAZQByAHMALwBtAGUAL213YqUAIADpAC4AcABuAGdWL2MudHh0CAsyAAAAAAAAAQEAAAAAAAAAAwAAAAAAAAAAAAAAAAAAADk=',
  'base64',
)

it.each([
  ['<plist><array><string>/a &amp;lt; &#039;b&apos;</string>\n<string></string>', ["/a &lt; 'b'"]],
  [BINARY_LIST, ['/Users/me/海报 é.png', '/c.txt']],
  ['', []],
])('reads a property list of macOS: case %#', (data, paths) =>
  expect(parseFilenamePlist(Buffer.from(data))).toEqual(paths),
)

it('reads file addresses out of a list, and leaves the rest', () => {
  const list =
    '#note\r\nfile:///tmp/a%20b.png\r\nhttps://example.com/\nFILE:///c\nfile:///%E0%A4%A\n'
  expect(parseUriList(Buffer.from(list))).toEqual(['/tmp/a b.png', '/c'])
})
