import {
  chmodSync,
  linkSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  statSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { Readable } from 'node:stream'
import { beforeEach, expect, test, vi } from 'vitest'
import { readKept } from './readKept'
import { saveReply } from './saveReply'
import { writeWhole } from './writeWhole'

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && !Array.isArray(value)

let folder: string
let file: string

beforeEach(() => {
  folder = mkdtempSync(path.join(os.tmpdir(), 'keeping-'))
  file = path.join(folder, 'kept.json')
})

const rights = (name: string) => statSync(name).mode & 0o777

test('a file is never written in place, where a crash would leave half of it', () => {
  writeFileSync(file, 'old')
  // The second name keeps showing the old file, unless that was written over.
  linkSync(file, path.join(folder, 'second'))
  writeWhole(file, 'new')
  expect(readFileSync(path.join(folder, 'second'), 'utf8')).toBe('old')
  expect(readFileSync(file, 'utf8')).toBe('new')
  expect(rights(file)).toBe(0o600)
})

test('what a killed program left half written goes, what another writes now stays', () => {
  const [old, current] = ['.7.tmp', '.8.tmp'].map((name) => path.join(folder, name))
  for (const name of [old!, current!]) writeFileSync(name, 'secret')
  const hourAgo = Date.now() / 1000 - 3600
  utimesSync(old!, hourAgo, hourAgo)
  writeWhole(file, 'new')
  expect(readdirSync(folder).sort()).toEqual(['.8.tmp', 'kept.json'])
})

test('a failure leaves nothing behind, and the old content alone', () => {
  mkdirSync(path.join(file, 'inner'), { recursive: true })
  expect(() => writeWhole(file, 'new')).toThrow()
  expect(readdirSync(folder)).toEqual(['kept.json'])
})

test('a download that breaks off leaves the old file alone, a whole one takes its place', async () => {
  const real = path.join(folder, 'film.mp4')
  writeFileSync(real, 'old', { mode: 0o640 })
  symlinkSync(real, file)
  async function* broken() {
    yield Buffer.from('half')
    throw new Error('The connection has gone')
  }
  const reply = new Response(Readable.toWeb(Readable.from(broken())) as BodyInit)
  await expect(saveReply(reply, file)).rejects.toThrow('gone')
  expect(readFileSync(file, 'utf8')).toBe('old')
  await saveReply(new Response('new'), file, { isDocument: true })
  expect(readFileSync(real, 'utf8')).toBe('new')
  expect(rights(real)).toBe(0o640)
  expect(readdirSync(folder).sort()).toEqual(['film.mp4', 'kept.json'])
})

test('a document stays where its link leads, and keeps its rights', () => {
  const script = path.join(folder, 'run.sh')
  writeFileSync(script, 'old')
  chmodSync(script, 0o755)
  symlinkSync(script, file)
  writeWhole(file, 'new', { isDocument: true })
  expect(readFileSync(script, 'utf8')).toBe('new')
  expect(rights(script)).toBe(0o755)
})

test.each([
  ['{"a":1}', { a: 1 }],
  [undefined, undefined],
  ['', undefined],
])('the file %j gives %j', (content, value) => {
  if (content !== undefined) writeFileSync(file, content)
  expect(readKept(file, isRecord)).toEqual(value)
  expect(readdirSync(folder)).toHaveLength(content === undefined ? 0 : 1)
})

test.each(['{"a":', '[1]', '\0\0\0'])('the damaged file %j is put aside', (content) => {
  writeFileSync(file, content)
  const tell = vi.fn()
  expect(readKept(file, isRecord, tell)).toBeUndefined()
  const aside = tell.mock.calls[0]![1] as string
  expect(readdirSync(folder)).toEqual([path.basename(aside)])
  expect(readFileSync(aside, 'utf8')).toBe(content)
})
