import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync } from 'node:fs'
import path from 'node:path'
import { writeWhole } from '../../files/writeWhole'
import type { Shell } from '../types'
import { keyStores, PLAIN_BACKEND } from './keyStores'
import type { KeyStore } from './keyStores'
import type { CommandRunner } from './run'

const KEY_BYTES = 32
const IV_BYTES = 12
const TAG_BYTES = 16

const attempt = <T>(work: () => T): T | undefined => {
  try {
    return work()
  } catch {
    return undefined
  }
}

function openKey(store: KeyStore): Buffer {
  const known = store.read()
  if (known) return Buffer.from(known, 'base64')
  const fresh = randomBytes(KEY_BYTES).toString('base64')
  store.write(fresh)
  if (store.read() !== fresh)
    throw new Error(`The key store ${store.backend} does not keep the key`)
  return Buffer.from(fresh, 'base64')
}

/** The key lives in the system's key store, what it protects lives with the caller. */
export function createSecrets(
  folder: string,
  platform: NodeJS.Platform,
  commands: CommandRunner,
): Shell['secrets'] {
  const choice = path.join(folder, 'secrets.backend')
  let open: { backend: string; key: Buffer } | undefined

  /**
   * A key store once chosen stays: another key would make everything unreadable while it is locked.
   * The plain file gives way to a key store that is installed later; nothing of worth was kept with it.
   */
  function unlock(): NonNullable<typeof open> {
    if (open) return open
    const chosen = attempt(() => readFileSync(choice, 'utf8'))
    const stores = keyStores(platform, folder, commands)
    const chosenStore = stores.find(({ backend }) => backend === chosen)
    if (chosenStore && chosen !== PLAIN_BACKEND)
      return (open = { backend: chosenStore.backend, key: openKey(chosenStore) })

    for (const store of stores) {
      const key = attempt(() => openKey(store))
      if (!key) continue
      writeWhole(choice, store.backend)
      return (open = { backend: store.backend, key })
    }
    throw new Error('No place for the key was found')
  }

  return {
    isAvailable: () => attempt(unlock) !== undefined,
    backend: () => unlock().backend,
    encrypt(text) {
      const iv = randomBytes(IV_BYTES)
      const cipher = createCipheriv('aes-256-gcm', unlock().key, iv)
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([iv, cipher.getAuthTag(), sealed])
    },
    decrypt(data) {
      const start = IV_BYTES + TAG_BYTES
      const cipher = createDecipheriv('aes-256-gcm', unlock().key, data.subarray(0, IV_BYTES), {
        authTagLength: TAG_BYTES,
      })
      cipher.setAuthTag(data.subarray(IV_BYTES, start))
      return Buffer.concat([cipher.update(data.subarray(start)), cipher.final()]).toString('utf8')
    },
  }
}
