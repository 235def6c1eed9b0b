import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import path from 'node:path'
import type { Shell } from '../types'
import type { CommandRunner } from './run'

const SERVICE = 'quenloft-secrets'

interface KeyStore {
  backend: string
  read(): string | undefined
  write(key: string): void
}

const DPAPI = (action: 'Protect' | 'Unprotect') => `Add-Type -AssemblyName System.Security
$data = [Convert]::FromBase64String([Console]::In.ReadToEnd().Trim())
$scope = [System.Security.Cryptography.DataProtectionScope]::CurrentUser
[Convert]::ToBase64String([System.Security.Cryptography.ProtectedData]::${action}($data, $null, $scope))`

function systemStore(
  platform: NodeJS.Platform,
  keyFile: string,
  commands: CommandRunner,
): KeyStore {
  const run = (command: string, args: string[], input?: string) =>
    commands.runSync(command, args, input).toString().trim()
  if (platform === 'darwin')
    return {
      backend: 'keychain',
      read: () => run('security', ['find-generic-password', '-s', SERVICE, '-w']),
      // Read from standard input, since arguments are visible to every user of the machine.
      write: (key) =>
        void run(
          'security',
          ['-i'],
          `add-generic-password -U -a ${SERVICE} -s ${SERVICE} -w ${key}\n`,
        ),
    }
  if (platform === 'win32') {
    const protect = (action: 'Protect' | 'Unprotect', data: string) =>
      run('powershell', ['-NoProfile', '-Command', DPAPI(action)], data)
    return {
      backend: 'dpapi',
      read: () => protect('Unprotect', readFileSync(keyFile, 'utf8')),
      write: (key) => writeFileSync(keyFile, protect('Protect', key)),
    }
  }
  return {
    backend: 'libsecret',
    read: () => run('secret-tool', ['lookup', 'service', SERVICE]),
    write: (key) => void run('secret-tool', ['store', '--label', SERVICE, 'service', SERVICE], key),
  }
}

const plainStore = (keyFile: string): KeyStore => ({
  backend: 'basic_text',
  read: () => (existsSync(keyFile) ? readFileSync(keyFile, 'utf8') : undefined),
  write(key) {
    writeFileSync(keyFile, key, { mode: 0o600 })
    chmodSync(keyFile, 0o600)
  },
})

const attempt = <T>(work: () => T): T | undefined => {
  try {
    return work()
  } catch {
    return undefined
  }
}

/** The key lives in the system's key store, what it protects lives with the caller. */
export function createSecrets(
  userData: string,
  platform: NodeJS.Platform,
  commands: CommandRunner,
): Shell['secrets'] {
  let open: { backend: string; key: Buffer } | undefined

  function openStore(store: KeyStore): typeof open {
    const known = attempt(store.read)
    if (known) return { backend: store.backend, key: Buffer.from(known, 'base64') }
    const fresh = randomBytes(32)
    const isKept = attempt(() => {
      store.write(fresh.toString('base64'))
      return store.read() === fresh.toString('base64')
    })
    return isKept ? { backend: store.backend, key: fresh } : undefined
  }

  function unlock(): NonNullable<typeof open> {
    mkdirSync(userData, { recursive: true })
    const keyFile = (name: string) => path.join(userData, name)
    open ??=
      openStore(systemStore(platform, keyFile('secrets.dpapi'), commands)) ??
      openStore(plainStore(keyFile('secrets.key')))
    if (!open) throw new Error('No place for the key was found')
    return open
  }

  return {
    isAvailable: () => attempt(unlock) !== undefined,
    backend: () => unlock().backend,
    encrypt(text) {
      const iv = randomBytes(12)
      const cipher = createCipheriv('aes-256-gcm', unlock().key, iv)
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([iv, cipher.getAuthTag(), sealed])
    },
    decrypt(data) {
      const cipher = createDecipheriv('aes-256-gcm', unlock().key, data.subarray(0, 12))
      cipher.setAuthTag(data.subarray(12, 28))
      return Buffer.concat([cipher.update(data.subarray(28)), cipher.final()]).toString('utf8')
    },
  }
}
