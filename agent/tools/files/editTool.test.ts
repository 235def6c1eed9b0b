/*
 * Runs the edit tool through useTool on a real file and compares what is on the disk afterwards,
 * down to line ends, marks and damaged bytes.
 */
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import { turnWith } from '../../testing/turnWith'
import { useTool } from '../useTool'

const folder = mkdtempSync(path.join(os.tmpdir(), 'edit-'))
const file = path.join(folder, 'a.txt')

/**
 * The file is written anew for each edit, so no case depends on the one before. The result stays a
 * Buffer, since decoding it would hide damaged bytes.
 */
async function edit(content: string | Buffer, old_string: string, new_string: string) {
  writeFileSync(file, content)
  await useTool(turnWith(folder), 'edit', { file_path: 'a.txt', old_string, new_string })
  return readFileSync(file)
}

test.each([
  ['line ends of Windows', 'a\r\nb\r\nc', 'a\nb', 'b\na', 'b\r\na\r\nc'],
  ['mixed line ends', 'a\nb\r\nc\r\nd', 'b\nc', 'c\nb', 'a\nc\r\nb\r\nd'],
  ['the mark of a text for Excel', '\ufeff名称,b', '名称', '价格', '\ufeff价格,b'],
  ['signs that mean something elsewhere', 'a $& b', '$&', '$1', 'a $1 b'],
])('an edit leaves %s as they are', async (_what, before, passage, replacement, after) => {
  expect(String(await edit(before, passage, replacement))).toBe(after)
})

test('an edit changes nothing but its passage in a damaged text, and nothing in another encoding', async () => {
  // The byte 0xff can't occur in valid UTF-8, so it would be lost if the edit decoded the text and
  // encoded it again.
  const damaged = Buffer.from([...Buffer.from('中文中文中文中文中文'), 0xff, 0x61])
  expect((await edit(damaged, 'a', 'b')).subarray(-2)).toEqual(Buffer.from([0xff, 0x62]))
  const chinese = Buffer.from('d6d0cec461', 'hex')
  await expect(edit(chinese, 'a', 'b')).rejects.toThrow('a.txt is in gb18030')
  // A refused edit must not have written anything.
  expect(readFileSync(file)).toEqual(chinese)
})
