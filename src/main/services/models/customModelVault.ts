/*
 * Keeps a map from credential names to keys in one JSON file, whose values are encrypted and
 * stored as base64. A change reads and decrypts the whole map, edits it in memory and writes it
 * back whole. Changes and snapshots share one queue, so a read sees the changes that were asked
 * for before it. When the file can't be read or decrypted, a change fails before it writes, and
 * the file stays as it is.
 */
import { existsSync, mkdirSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import path from 'node:path'
import { writeWhole } from '../../../files/writeWhole'
import { createQueue } from '../../../shared/createQueue'
import { isRecord } from '../../../shared/isRecord'
import type { Shell } from '../../../shell'

/**
 * Names outside this form, such as PATH, are refused both when changing and when reading the file.
 */
const CUSTOM_CREDENTIAL_PATTERN = /^CORVALE_MODEL_[A-Z][A-Z0-9_]*_API_KEY$/

/** The backend that only looks like encryption. */
const PLAIN_BACKEND = 'basic_text'

/**
 * Decrypted keys by credential name; this form exists in memory only.
 */
export type ModelKeys = Record<string, string>

interface VaultOptions {
  filename: string
  encryption: Shell['secrets']
}

/** The keys of the user's own model services; they lie on the disk only encrypted. */
export function createCustomModelVault({ filename, encryption }: VaultOptions) {
  const inTurn = createQueue()

  // Encryption that claims to be available still doesn't count if its backend is the plain one.
  const available = async () =>
    (await encryption.isAvailable()) && (await encryption.backend()) !== PLAIN_BACKEND

  // Checks and decrypts one entry. The error thrown here never gets out: read replaces it with a
  // general one.
  async function open([ref, sealed]: [string, unknown]): Promise<[string, string]> {
    if (!CUSTOM_CREDENTIAL_PATTERN.test(ref) || typeof sealed !== 'string') throw new TypeError(ref)
    return [ref, await encryption.decrypt(Buffer.from(sealed, 'base64'))]
  }

  async function seal([ref, key]: [string, string]): Promise<[string, string]> {
    return [ref, (await encryption.encrypt(key)).toString('base64')]
  }

  async function read(): Promise<ModelKeys> {
    // Comes before the check of the key store, so a vault without a file reads as empty even where
    // nothing can be encrypted.
    if (!existsSync(filename)) return {}
    const text = await readFile(filename, 'utf8').catch(() => {
      throw new Error('读取模型安全凭据失败')
    })
    if (!(await available())) throw new Error('系统安全存储不可用，无法解密模型凭据')
    try {
      const stored: unknown = JSON.parse(text)
      if (!isRecord(stored)) throw new TypeError('Not an object')
      // One bad entry fails the whole read. Skipping it would drop that key for good at the next
      // write.
      return Object.fromEntries(await Promise.all(Object.entries(stored).map(open)))
    } catch {
      // Without the cause, which may quote what was read.
      throw new Error('模型安全凭据损坏或无法解密')
    }
  }

  async function write(keys: ModelKeys): Promise<void> {
    // Everything is encrypted before the disk is touched, so a failure here leaves the old file.
    const sealed = await Promise.all(Object.entries(keys).map(seal))
    // The mode gives a newly created folder to its owner alone; it doesn't change one that exists.
    mkdirSync(path.dirname(filename), { recursive: true, mode: 0o700 })
    writeWhole(filename, JSON.stringify(Object.fromEntries(sealed)))
  }

  /** One after the other, so that two quick changes both last. */
  const change = (ref: string, edit: (keys: ModelKeys) => void): Promise<void> =>
    inTurn(async () => {
      if (!CUSTOM_CREDENTIAL_PATTERN.test(ref)) throw new Error('非法模型凭据引用')
      if (!(await available())) throw new Error('系统安全存储不可用，拒绝明文保存 API Key')
      // Calls read and not snapshot, which would wait in the queue for the very change it is part
      // of.
      const keys = await read()
      edit(keys)
      await write(keys)
    })

  const snapshot = () => inTurn(read)

  return {
    available,
    snapshot,
    // Decrypts the whole vault for one key, so a damaged entry makes it fail for the others too.
    // An unknown name gives undefined.
    get: async (ref: string): Promise<string | undefined> => (await snapshot())[ref],
    set: (ref: string, key: string) => change(ref, (keys) => void (keys[ref] = key)),
    remove: (ref: string) => change(ref, (keys) => void delete keys[ref]),
  }
}

export type CustomModelVault = ReturnType<typeof createCustomModelVault>
