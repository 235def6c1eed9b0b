import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import { promptAttachmentService as service } from './promptAttachmentService'

const MIB = 1024 * 1024
const base64 = Buffer.from('picture').toString('base64')

let userData: string

beforeEach(() => {
  const { shell } = createFakeShell()
  installShell(shell)
  userData = shell.paths.userData
})

/** A file of a size that is never written out. */
function fileOf(size: number, folder = mkdtempSync(path.join(os.tmpdir(), 'attachment-'))) {
  mkdirSync(folder, { recursive: true })
  const file = path.join(folder, 'big.bin')
  writeFileSync(file, '')
  truncateSync(file, size)
  return file
}

test('an attachment lies in the workspace of its session, under a name that every system takes', async () => {
  const name = ` a/b\\c?${'x'.repeat(200)}.pdf `
  const saved = await service.save({ name, base64, sessionKey: 'canvas-42' })
  expect(saved.relativePath).toMatch(/^attachments\/\d{13}-[\da-f]{6}-a_b_c_x{110}\.pdf$/)
  expect(saved.path).toBe(path.join(userData, 'canvas-local/42', saved.relativePath!))
  expect(readFileSync(saved.path!, 'utf8')).toBe('picture')
})

test('a long name in Chinese keeps its ending and fits', async () => {
  const saved = await service.save({ name: `${'海'.repeat(119)}.pdf`, base64 })
  expect(saved.path).toMatch(/海{75}\.pdf$/)
})

test('without a session it is kept with the others of the day', async () => {
  const saved = await service.save({ name: 'a.png', base64 })
  expect(path.dirname(saved.path!)).toBe(path.join(userData, 'prompt-attachments'))
  expect(saved).not.toHaveProperty('relativePath')
})

test.each([
  [{ name: ' ', base64 }, '文件名为空'],
  [{ name: 'a', base64: '' }, '附件内容为空'],
  [{ name: 'a', base64: `data:image/png;base64,${base64}` }, '附件内容不是合法的 base64'],
  [{ name: 'a', base64, sessionKey: '../x' }, '非法的目录名：../x'],
  [{ name: 'a', base64: 'A'.repeat(((50 * MIB) / 3) * 4 + 4) }, '附件过大（超过 50MB）'],
])('case %#: nothing is saved, and the user learns why', async (request, error) => {
  expect(await service.save(request)).toEqual({ success: false, error })
})

test('a file of this machine is copied, and nothing else is', async () => {
  const sourcePath = fileOf(3)
  const copied = await service.copyToSessionAttachments({ sourcePath, sessionKey: 'task1' })
  expect(copied.path).toMatch(/-big\.bin$/)
  expect(existsSync(copied.path!)).toBe(true)
  const refusals = [
    ['HTTPS://x.test/a', '该附件是远程地址，不在本机，无法复制到会话目录'],
    [os.tmpdir(), '原件不是普通文件'],
    [fileOf(50 * MIB + 1), '附件过大（超过 50MB）'],
  ]
  for (const [source, error] of refusals)
    expect(
      await service.copyToSessionAttachments({ sourcePath: source!, sessionKey: 'task1' }),
    ).toEqual({ success: false, error })
  expect(await service.copyToSessionAttachments({ sourcePath, sessionKey: '' })).toMatchObject({
    error: '缺少会话工作目录，无法复制附件',
  })
})

test('attachments that are saved at once stay within the limit of their session', async () => {
  fileOf(499 * MIB, path.join(userData, 'tasks/full/attachments'))
  const sourcePath = fileOf(MIB / 2 + 1)
  const copies = await Promise.all(
    [1, 2].map(() => service.copyToSessionAttachments({ sourcePath, sessionKey: 'full' })),
  )
  expect(copies.map(({ error }) => error).sort()).toEqual(['会话附件总量已超出上限', undefined])
})
