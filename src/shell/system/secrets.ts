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

interface OpenStore {
  backend: string
  key: Buffer
}

async function open({ backend, read, write }: KeyStore): Promise<OpenStore> {
  const known = await read()
  if (known) return { backend, key: Buffer.from(known, 'base64') }
  const fresh = randomBytes(KEY_BYTES).toString('base64')
  await write(fresh)
  if ((await read()) !== fresh) throw new Error(`The key store ${backend} does not keep the key`)
  return { backend, key: Buffer.from(fresh, 'base64') }
}

function readChoice(file: string): string | undefined {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return undefined
  }
}

/** The key lives in the system's key store, what it protects lives with the caller. */
export function createSecrets(
  folder: string,
  platform: NodeJS.Platform,
  commands: CommandRunner,
): Shell['secrets'] {
  const choice = path.join(folder, 'secrets.backend')
  let opening: Promise<OpenStore> | undefined

  /**
   * A key store once chosen stays: another key would make everything unreadable while it is locked.
   * The plain file gives way to a key store that is installed later; nothing of worth was kept with it.
   */
  async function choose(): Promise<OpenStore> {
    const chosen = readChoice(choice)
    const stores = keyStores(platform, folder, commands)
    const chosenStore = stores.find(({ backend }) => backend === chosen)
    if (chosenStore && chosen !== PLAIN_BACKEND) return open(chosenStore)

    for (const store of stores) {
      const opened = await open(store).catch(() => undefined)
      if (!opened) continue
      writeWhole(choice, store.backend)
      return opened
    }
    throw new Error('No place for the key was found')
  }

  /** Once for all who ask; one that failed, as while the store is locked, is tried again. */
  function unlock(): Promise<OpenStore> {
    opening ??= choose().catch((error: unknown) => {
      opening = undefined
      throw error
    })
    return opening
  }

  return {
    isAvailable: () =>
      unlock().then(
        () => true,
        () => false,
      ),
    backend: async () => (await unlock()).backend,
    async encrypt(text) {
      const { key } = await unlock()
      const iv = randomBytes(IV_BYTES)
      const cipher = createCipheriv('aes-256-gcm', key, iv)
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      return Buffer.concat([iv, cipher.getAuthTag(), sealed])
    },
    async decrypt(data) {
      const { key } = await unlock()
      const start = IV_BYTES + TAG_BYTES
      const cipher = createDecipheriv('aes-256-gcm', key, data.subarray(0, IV_BYTES), {
        authTagLength: TAG_BYTES,
      })
      cipher.setAuthTag(data.subarray(IV_BYTES, start))
      return Buffer.concat([cipher.update(data.subarray(start)), cipher.final()]).toString('utf8')
    },
  }
}
