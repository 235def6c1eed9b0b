import { existsSync, mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { expect, it } from 'vitest'
import { createInstanceLock } from './instanceLock'

it.each([
  ['a program that has crashed', 2 ** 22 + 1],
  ['some other program that has got its number', process.ppid],
])('takes over the lock of %s', (_name, holder) => {
  const folder = mkdtempSync(path.join(tmpdir(), 'lock-'))
  mkdirSync(path.join(folder, 'instance'))
  writeFileSync(path.join(folder, 'instance/lock'), String(holder))
  expect(createInstanceLock(folder, 50).request(() => {})).toBe(true)
  expect(existsSync(path.join(folder, 'instance/knock'))).toBe(false)
})
