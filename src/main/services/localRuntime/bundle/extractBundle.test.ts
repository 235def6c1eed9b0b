import { createHash } from 'node:crypto'
import {
  createWriteStream,
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  readdirSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { pipeline } from 'node:stream/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { ZipFile } from 'yazl'
import { evaluateCapability } from './capability'
import { cleanupStaleExtracted, ensureRuntimeExtracted } from './extractBundle'

const ENTRY = 'lib/bin.js'
const version = '1.0.0'
const hashOf = (content: string) => createHash('sha256').update(content).digest('hex')

let userDataPath: string
let zipPath: string
let base: string
beforeEach(async () => {
  userDataPath = mkdtempSync(path.join(os.tmpdir(), 'bundle-'))
  zipPath = path.join(userDataPath, 'runtime.zip')
  base = path.join(userDataPath, 'zuv-runtime')
  await pack()
})

async function pack(changes: object = {}): Promise<void> {
  const { platform, arch } = process
  const manifest = { version, entry: ENTRY, entryHash: hashOf('run'), platform, arch, fileCount: 3 }
  const zip = new ZipFile()
  const add = (name: string, content: string, mode = 0o100644) =>
    zip.addBuffer(Buffer.from(content), name, { mode })
  add('runtime-manifest.json', JSON.stringify({ ...manifest, ...changes }))
  add(ENTRY, 'run')
  add('node/bin/node', '#!', 0o100755)
  zip.end()
  await pipeline(zip.outputStream, createWriteStream(zipPath))
}

const extract = (onProgress = vi.fn()) =>
  ensureRuntimeExtracted({ zipPath, userDataPath, sevenZipPath: '', onProgress })

test('a runtime is unpacked once, ready to run', async () => {
  const onProgress = vi.fn()
  const { root, extracted } = await extract(onProgress)
  expect(extracted).toBe(true)
  expect(path.basename(root)).toBe(`${version}-${hashOf('run').slice(0, 12)}`)
  expect(statSync(path.join(root, 'node/bin/node')).mode & 0o111).toBe(0o111)
  expect(onProgress).toHaveBeenLastCalledWith({ done: 3, total: 3 })
  expect(evaluateCapability({ runtimeRoot: root, expectedVersion: version }).available).toBe(true)
  expect(await extract()).toEqual({ root, extracted: false })
  expect(readdirSync(base)).toEqual([path.basename(root)])

  await pack({ entryHash: hashOf('next') })
  const next = await extract()
  expect(next.root).not.toBe(root)
  expect(cleanupStaleExtracted(userDataPath, path.basename(next.root))).toBe(1)
  expect(existsSync(root)).toBe(false)
})

test('what a broken-off run has left is written over', async () => {
  const { root } = await extract()
  const partial = path.join(base, `.partial-${path.basename(root)}`)
  cleanupStaleExtracted(userDataPath, 'nothing')
  mkdirSync(path.join(partial, 'lib'), { recursive: true })
  writeFileSync(path.join(partial, ENTRY), 'r')
  expect((await extract()).extracted).toBe(true)
  expect(readFileSync(path.join(root, ENTRY), 'utf8')).toBe('run')
})

const MINUTE = 60_000
test.each([
  ['a dead process', 2 ** 22 + 1, 0, true],
  ['a process that died long ago without a trace', undefined, 4 * MINUTE, true],
])('the lock of %s is taken over', async (_, pid, age, extracted) => {
  const lock = path.join(base, '.extract.lock')
  mkdirSync(lock, { recursive: true })
  if (pid) writeFileSync(path.join(lock, 'owner.json'), JSON.stringify({ pid, at: 0 }))
  const then = new Date(Date.now() - age)
  utimesSync(lock, then, then)
  expect(await extract()).toMatchObject({ extracted })
  expect(existsSync(lock)).toBe(false)
})

test('while another process unpacks, this one waits for it', async () => {
  const lock = path.join(base, '.extract.lock')
  mkdirSync(lock, { recursive: true })
  writeFileSync(path.join(lock, 'owner.json'), JSON.stringify({ pid: process.ppid, at: 0 }))
  const onProgress = vi.fn()
  const waiting = extract(onProgress)
  await vi.waitFor(() => expect(onProgress).toHaveBeenCalledWith({ done: 0, total: 0 }))
  const root = path.join(base, `${version}-${hashOf('run').slice(0, 12)}`)
  mkdirSync(root)
  const marker = { version, entryHash: hashOf('run') }
  writeFileSync(path.join(root, '.extract-ok'), JSON.stringify(marker))
  expect(await waiting).toEqual({ root, extracted: false })
})

test('a file that is no runtime is named as such', async () => {
  await pack({ version: '' })
  expect((await extract()).error).toContain('缺少 version')
  writeFileSync(zipPath, 'text')
  expect((await extract()).error).toContain('运行时解压失败')
})

test('a runtime whose files would land elsewhere is refused, and the file is named', async () => {
  const [inside, outside] = ['node/bin/node', '../../../node']
  // Nothing packs such a name, so it is written over one of the same length.
  const zip = readFileSync(zipPath, 'latin1').replaceAll(inside, outside)
  writeFileSync(zipPath, zip, 'latin1')
  expect((await extract()).error).toBe(`运行时解压失败：运行时压缩包包含非法路径：${outside}`)
  expect(existsSync(path.join(userDataPath, '../node'))).toBe(false)
})

test.each([
  ['sunos', 'x64', '不支持本地任务'],
  ['darwin', 'arm64', '与当前平台不匹配'],
])('on %s-%s the runtime can not run', async (platform, arch, reason) => {
  const { root: runtimeRoot } = await extract()
  const capability = evaluateCapability({ runtimeRoot, platform, arch, expectedVersion: version })
  expect(capability).toMatchObject({ available: false, reason: expect.stringContaining(reason) })
})
