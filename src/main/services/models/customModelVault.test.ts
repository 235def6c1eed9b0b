/*
 * Tests the key vault on a real file with a fake encryption. They cover changes made at the same
 * time, a system without a real key store, and files with damaged content. A second vault opened
 * on the same file shows what really reached the disk.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import path from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createFakeShell } from '../../../shell/fake'
import { createCustomModelVault } from './customModelVault'

const [A, B] = ['CORVALE_MODEL_A_API_KEY', 'CORVALE_MODEL_B_2_API_KEY']
const encryption = createFakeShell().shell.secrets
let folder: string
let filename: string
beforeEach(() => {
  folder = mkdtempSync(path.join(tmpdir(), 'vault-'))
  // The folder 'home' doesn't exist yet, so the vault has to create it.
  filename = path.join(folder, 'home', 'custom-model-credentials.json')
})
afterEach(() => rmSync(folder, { recursive: true }))

/**
 * The changes replace single functions of the encryption, for example to make the key store
 * unavailable.
 */
const open = (changes = {}) =>
  createCustomModelVault({ filename, encryption: { ...encryption, ...changes } })

test('keys saved at the same time all last, encrypted and for their owner alone', async () => {
  const vault = open()
  // A name outside the vault's pattern is refused, and the saves queued behind it still go
  // through.
  const refused = vault.set('PATH', 'x')
  const saved = Promise.all([vault.set(A, 'sk-first'), vault.set(B, 'sk-second')])
  await expect(refused).rejects.toThrow('非法模型凭据引用')
  // The read is queued behind both saves, so it sees the second key although nothing has awaited
  // them yet.
  expect(await vault.get(B)).toBe('sk-second')
  await saved
  expect(await open().snapshot()).toEqual({ [A]: 'sk-first', [B]: 'sk-second' })
  expect(readFileSync(filename, 'utf8')).not.toContain('sk-')
  // Windows doesn't have these permission bits.
  if (process.platform !== 'win32') {
    expect(statSync(filename).mode & 0o777).toBe(0o600)
    expect(statSync(path.dirname(filename)).mode & 0o777).toBe(0o700)
  }
  await vault.remove(A)
  expect(await vault.snapshot()).toEqual({ [B]: 'sk-second' })
})

// Either there is no encryption at all, or there is one whose backend stores plain text.
test.each([{ isAvailable: async () => false }, { backend: async () => 'basic_text' }])(
  'without a real key store nothing is written or read',
  async (store) => {
    const vault = open(store)
    expect(await vault.available()).toBe(false)
    // With no file there is nothing to decrypt, so reading still works.
    expect(await vault.snapshot()).toEqual({})
    await expect(vault.set(A, 'sk')).rejects.toThrow('拒绝明文保存 API Key')
    expect(existsSync(filename)).toBe(false)
    // Now a file exists, and the same vault has to fail instead of passing for empty.
    await open().set(A, 'sk')
    await expect(vault.get(A)).rejects.toThrow('无法解密模型凭据')
  },
)

// Broken JSON, a list instead of an object, a name that isn't allowed, and a value that isn't
// text.
test.each(['{', '[]', '{"PATH":"eA=="}', `{"${A}":1}`])(
  'a vault that holds %s is left as it is',
  async (content) => {
    const vault = open()
    // Removing a key that isn't there still writes the file, which also creates its folder for the
    // next step.
    await vault.remove(A)
    expect(readFileSync(filename, 'utf8')).toBe('{}')
    writeFileSync(filename, content)
    await expect(vault.snapshot()).rejects.toThrow('模型安全凭据损坏或无法解密')
    await expect(vault.set(A, 'sk')).rejects.toThrow('模型安全凭据损坏或无法解密')
    // A change that can't read the old keys must not write, or the others would be lost.
    expect(readFileSync(filename, 'utf8')).toBe(content)
  },
)
