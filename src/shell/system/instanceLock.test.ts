import { spawn } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readdirSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it, vi } from 'vitest'
import { createInstanceLock } from './instanceLock'

const disk = vi.hoisted(() => ({ hasLinks: true }))
vi.mock('node:fs', async (load) => {
  const fs = await load<typeof import('node:fs')>()
  const linkSync: typeof fs.linkSync = (...names) => {
    if (!disk.hasLinks) throw Object.assign(new Error('no links'), { code: 'ENOTSUP' })
    fs.linkSync(...names)
  }
  return { ...fs, linkSync }
})

const GONE = String(2 ** 22 + 1)

function folderWithLock(holder: string): string {
  const folder = mkdtempSync(path.join(tmpdir(), 'lock-'))
  mkdirSync(path.join(folder, 'instance'))
  writeFileSync(path.join(folder, 'instance/lock'), holder)
  return folder
}

it.each([
  ['a program that has crashed', GONE],
  ['some other program that has got its number', String(process.ppid)],
  ['a machine that lost its power', ''],
])('takes over the lock of %s', (_name, holder) => {
  const folder = folderWithLock(holder)
  expect(createInstanceLock(folder, { patience: 50 }).request(() => {})).toBe(true)
  expect(existsSync(path.join(folder, 'instance/knock'))).toBe(false)
})

it('takes the lock also on a disk without links', () => {
  disk.hasLinks = false
  const folder = mkdtempSync(path.join(tmpdir(), 'lock-'))
  expect(createInstanceLock(folder).request(() => {})).toBe(true)
  expect(readdirSync(path.join(folder, 'instance'))).toEqual(['lock'])
  disk.hasLinks = true
})

it.skipIf(process.platform === 'win32')(
  'leaves it to another program that took it over in the same moment',
  () => {
    const folder = folderWithLock(GONE)
    const script = `until grep -q ${process.pid} lock; do sleep 0.01; done; echo ${GONE} > lock`
    const other = spawn('sh', ['-c', script], { cwd: path.join(folder, 'instance') })
    expect(createInstanceLock(folder, { settleFor: 2_000 }).request(() => {})).toBe(false)
    other.kill()
  },
)
