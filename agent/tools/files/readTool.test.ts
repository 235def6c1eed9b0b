/*
 * Calls the read tool directly on one temporary file and checks how encodings are decoded and
 * where long texts are cut.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { expect, test } from 'vitest'
import type { Call } from '../tool'
import { readTool } from './readTool'

const file = path.join(mkdtempSync(path.join(os.tmpdir(), 'read-')), 'a.txt')
/**
 * Whatever name is asked for, reach leads to the same file. A turn can be left out because only
 * documents need its signal.
 */
const read = (args: object) =>
  readTool.run({
    args: { file_path: 'a.txt', ...args },
    reach: async () => file,
  } as unknown as Call)

test.each([
  ['of an older Chinese Windows', Buffer.from('d6d0cec40d0a61', 'hex'), '中文\na'],
  ['in UTF-16', Buffer.from('\ufeff中文', 'utf16le'), '中文'],
  ['of a million letters', Buffer.from(`${'x'.repeat(999)}\n`.repeat(1000)), /^x{999}\n/],
])('a text %s is read', async (_kind, content, shown) => {
  writeFileSync(file, content)
  const { text } = (await read({})) as { text: string }
  expect(text).toMatch(shown)
})

// A final line end leaves an empty last line, which counts too: 2100 ends make 2101 lines, so 101
// remain after 2000. Two lines of 40000 letters exceed 60000 together, so only the first is shown
// and 3 remain.
test.each([
  ['a\nb\n', {}, /^a\nb\n$/],
  ['a\nb\nc', { offset: 2, limit: 1 }, /^b\n\(1 more lines\)$/],
  ['x\n'.repeat(2100), {}, /^(x\n){2000}\(101 more lines\)$/],
  [`${'x'.repeat(40_000)}\n`.repeat(3), {}, /^x{40000}\n\(3 more lines\)$/],
  ['x'.repeat(400_000), {}, /^x{60000}\n\(the line goes on\)$/],
])('what is left out of a long file is told', async (content, args, shown) => {
  writeFileSync(file, content)
  expect(await read(args)).toMatchObject({ text: expect.stringMatching(shown) })
})
