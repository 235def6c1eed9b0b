/*
 * Checks copyChanged on real files in a temporary folder: a first copy, a change, and a second
 * copy that may build on the first.
 */
import {
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { copyChanged } from './copyChanged'

const root = mkdtempSync(path.join(tmpdir(), 'copy-changed-'))
afterAll(() => rmSync(root, { recursive: true }))
const at = (...parts: string[]) => path.join(root, ...parts)

test('each copy holds its own moment, and an unchanged file is kept only once', async () => {
  mkdirSync(at('files/sub'), { recursive: true })
  writeFileSync(at('files/sub/film.mp4'), 'film')
  writeFileSync(at('files/note.md'), 'one')
  symlinkSync('note.md', at('files/link.md'))
  await copyChanged(at('files'), at('first'))
  writeFileSync(at('files/note.md'), 'two')
  await copyChanged(at('files'), at('second'), at('first'))
  // Written after both copies, so it shows whether they are independent of the source.
  writeFileSync(at('files/sub/film.mp4'), 'cut!')

  // Read through the links: had they been made to point at the source, both would give 'two'.
  const notes = ['first', 'second'].map((copy) => readFileSync(at(copy, 'link.md'), 'utf8'))
  expect(notes).toEqual(['one', 'two'])
  expect(readFileSync(at('second/sub/film.mp4'), 'utf8')).toBe('film')
  // The same inode means that both names share one file on disk.
  expect(statSync(at('second/sub/film.mp4')).ino).toBe(statSync(at('first/sub/film.mp4')).ino)
})
