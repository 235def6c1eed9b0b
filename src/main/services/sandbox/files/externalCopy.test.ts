/*
 * Tables for the two translations of a sandbox path: into a file name for this machine, with the
 * check whether that name would run, and into the absolute path that the data plane gets.
 */
import { expect, test } from 'vitest'
import { isRunnable, safeFileName } from './externalCopy'
import { normalizeSandboxFilePath } from './sandboxPath'

test.each([
  ['/workspace/out/report.md', 'report.md', false],
  ['/workspace/..\\..\\run.BAT', 'run.BAT', true],
  ['/workspace/invoice.pdf.exe. ', 'invoice.pdf.exe', true],
  ['/workspace/a:b?.desktop', 'a_b_.desktop', true],
  ['/workspace/..', 'file', false],
  ['/workspace/.env', '.env', false],
  ['out/图%20.png', '图%20.png', false],
  ['/workspace/con.txt', 'file-con.txt', false],
])('%j is kept as %j and runs: %s', (path, name, runs) => {
  expect(safeFileName(path)).toBe(name)
  expect(isRunnable(name)).toBe(runs)
})

// Percent signs are decoded only in a file: address; in a plain path such as "a%20b.txt" they
// belong to the name.
test.each([
  ['', '/workspace'],
  ['report.md', '/workspace/report.md'],
  ['.//a/b.txt', '/workspace/a/b.txt'],
  ['workspace/x', '/workspace/x'],
  ['root/.spindrel/skills/a', '/root/.spindrel/skills/a'],
  ['file:///workspace/%E5%9B%BE.png', '/workspace/图.png'],
  ['a%20b.txt', '/workspace/a%20b.txt'],
])('the sandbox knows %j as %j', (given, path) => {
  expect(normalizeSandboxFilePath(given)).toBe(path)
})
