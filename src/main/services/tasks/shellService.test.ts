/*
 * Checks which links, files and folders shellService hands to the system, and which error it gives
 * otherwise. A fake shell, new for each test, records the calls to its opener, and its paths say
 * where the test files go.
 */
import { existsSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { installShell } from '../../../shell'
import { createFakeShell } from '../../../shell/fake'
import type { FakeShell } from '../../../shell/fake'
import { getTaskDirPath } from './taskIndex'
import { shellService } from './shellService'

let fake: FakeShell

beforeEach(() => {
  fake = createFakeShell()
  installShell(fake.shell)
})

function write(...parts: string[]): string {
  const file = path.join(...parts)
  mkdirSync(path.dirname(file), { recursive: true })
  writeFileSync(file, 'content')
  return file
}

it.each([
  ['https://example.com/a b', undefined],
  ['mailto:a@b.c', undefined],
  ['tel:123', undefined],
  ['file:///etc/passwd', '不支持的协议: file:'],
  ['custom:run', '不支持的协议: custom:'],
  ['example.com', '非法的链接'],
])('openExternal %s: %s', async (url, error) => {
  expect(await shellService.openExternal(url)).toEqual(
    error ? { success: false, error } : { success: true },
  )
  // A refused link must not reach the opener at all.
  expect(fake.calls).toEqual(error ? [] : [['openExternal', url]])
})

it('reveals the files of a task, of its local workspace and of the plans, and nothing else by a relative path', async () => {
  const { userData, home } = fake.shell.paths
  const outside = write(home, 'secret.txt')
  const local = write(userData, 'tasks/t1/out/a.txt')
  // The link lies in the local workspace but leads out of it, so the local lookup drops it; the
  // indexed folder has no link.txt, hence the answer that the file does not exist.
  symlinkSync(outside, path.join(userData, 'tasks/t1/link.txt'))
  const indexed = write(getTaskDirPath('t1'), 'b.txt')
  const plan = write(home, '.spindrel/plans/p.md')

  // With a slash in front, /workspace/out/a.txt is an absolute path and is looked up from the root
  // of the disk, not in the workspace.
  const outcomes = {
    'workspace/out/a.txt': local,
    '/workspace/out/a.txt': '文件不存在',
    'b.txt': indexed,
    [plan]: plan,
    [outside]: outside,
    '../../../secret.txt': '非法路径',
    'link.txt': '文件不存在',
    '/no/such/file': '文件不存在',
  }
  for (const [given, outcome] of Object.entries(outcomes)) {
    // The rows share one fake, so a call left from the row before would pass for the result of
    // this one.
    fake.calls.length = 0
    const { success, error } = await shellService.showItemInFolder('t1', given)
    const revealed = fake.calls[0]?.[1]
    // The given path is part of both sides so that a failing row names itself.
    expect([given, success, revealed ?? error]).toEqual([given, revealed !== undefined, outcome])
  }
})

it('makes and opens the folder of a task, and passes on why the system could not', async () => {
  const { path: folder } = await shellService.openTaskFolder('new-task')
  expect(existsSync(folder!)).toBe(true)
  expect(fake.calls).toEqual([['openPath', folder]])
  // openPath reports a failure as its resolved text, without throwing.
  fake.shell.opener.openPath = async () => 'no file manager'
  expect(await shellService.openTaskFolder('new-task')).toEqual({
    success: false,
    error: 'no file manager',
  })
})
