import { createHash, createHmac, randomBytes } from 'node:crypto'
import path from 'node:path'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

const GRANT_MS = 30 * 60 * 1000

/** The right to write one object, once. */
export interface Grant {
  id: string
  secret: string
  sessionToken: string
  bucket: 'public' | 'private'
  key: string
  expiresAt: number
}

export const REGION = 'local'

const random = (bytes: number) => randomBytes(bytes).toString('hex')

/** Names come from a user's files, and keys become paths of addresses. */
const toSegments = (text: string) =>
  text.split(/[/\\]/).filter((part) => part && part !== '.' && part !== '..')

export function createObjectStore({ dataDir, origin }: ServiceContext) {
  const store = createStore(dataDir, 'storage', { signingKey: '' })
  const signingKey =
    store.get().signingKey || store.change((data) => (data.signingKey = random(32)))
  const grants = new Map<string, Grant>()

  const signatureOf = (bucket: string, key: string) =>
    createHmac('sha256', signingKey).update(`${bucket}/${key}`).digest('hex')

  return {
    grant(name: string, folder: string, isPublic: boolean): Grant {
      const grant: Grant = {
        id: random(12),
        secret: random(24),
        sessionToken: random(24),
        bucket: isPublic ? 'public' : 'private',
        // The name stays whole at the end, where readers look for it.
        key: [...toSegments(folder), random(8), toSegments(name).join('_')].join('/'),
        expiresAt: Date.now() + GRANT_MS,
      }
      grants.set(grant.id, grant)
      return grant
    },

    grantOf(id: string): Grant | undefined {
      const grant = grants.get(id)
      return grant && grant.expiresAt > Date.now() ? grant : undefined
    },

    useUp: ({ id }: Grant) => void grants.delete(id),

    /** Lasts as long as the object: nothing renews an address that a conversation holds. */
    signedUrl({ bucket, key }: Grant): string {
      const encoded = key.split('/').map(encodeURIComponent).join('/')
      return `${origin()}/storage/${bucket}/${encoded}?q-signature=${signatureOf(bucket, key)}`
    },

    mayRead: (bucket: string, key: string, signature = '') =>
      bucket === 'public' || signature === signatureOf(bucket, key),

    /** Keys are of any length and letter case, which not every disk keeps apart. */
    fileOf: (bucket: string, key: string) =>
      path.join(dataDir, 'objects', createHash('sha256').update(`${bucket}/${key}`).digest('hex')),
  }
}

export type ObjectStore = ReturnType<typeof createObjectStore>
