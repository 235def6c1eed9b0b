import { createHash, createHmac, randomBytes } from 'node:crypto'
import path from 'node:path'
import { encodePath } from '../../src/shared/encodePath'
import type { ServiceContext } from '../context'
import { createStore } from '../store'

const GRANT_MS = 30 * 60 * 1000

/** An address lasts as long as the object: most that hold one never have it signed anew. */
const ADDRESS_SECONDS = 100 * 365 * 24 * 60 * 60

/**
 * Private objects ask for a signature, public ones don't. What is published also has the address that
 * its writer chose, so that pages find what lies beside them, and a new version takes the old one's place.
 */
export type Bucket = 'private' | 'public' | 'published'

export interface ObjectPlace {
  bucket: string
  key: string
}

/** What an address says of the right to read. */
interface Signature {
  /** First and last second, with a semicolon between them. */
  time?: string
  signature?: string
}

/** The right to write one object, once. */
export interface Grant extends ObjectPlace {
  id: string
  secret: string
  sessionToken: string
  expiresAt: number
}

export const REGION = 'local'

const now = () => Math.floor(Date.now() / 1000)

const random = (bytes: number) => randomBytes(bytes).toString('hex')

/** Names come from a user's files, and keys become paths of addresses. */
const toSegments = (text: string) =>
  text.split(/[/\\]/).filter((part) => part && part !== '.' && part !== '..')

export function createObjectStore({ dataDir, origin }: ServiceContext) {
  const store = createStore(dataDir, 'storage', { signingKey: '' })
  const signingKey =
    store.get().signingKey || store.change((data) => (data.signingKey = random(32)))
  const grants = new Map<string, Grant>()

  const signatureOf = (bucket: string, key: string, time = '') =>
    createHmac('sha256', signingKey)
      .update(`${bucket}/${key}${time && `?${time}`}`)
      .digest('hex')

  return {
    /** An owner can't write over what others have published. */
    grant(name: string, folder: string, bucket: Bucket, owner: string): Grant {
      const folders = toSegments(folder)
      // Nobody finds a place whose address they never had.
      const own = signatureOf(bucket, owner).slice(0, 16)
      const place = bucket === 'published' ? [own, ...folders] : [...folders, random(8)]
      const grant: Grant = {
        id: random(12),
        secret: random(24),
        sessionToken: random(24),
        bucket,
        // The name stays whole at the end, where readers look for it.
        key: [...place, toSegments(name).join('_')].join('/'),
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

    signedUrl({ bucket, key }: ObjectPlace, seconds = ADDRESS_SECONDS): string {
      const time = `${now()};${now() + seconds}`
      const signature = signatureOf(bucket, key, time)
      return `${origin()}/storage/${bucket}/${encodePath(key)}?q-sign-time=${time}&q-signature=${signature}`
    },

    /** Addresses of earlier versions name no time, and last. */
    mayRead({ bucket, key }: ObjectPlace, { time, signature }: Signature): boolean {
      if (bucket === 'public' || bucket === 'published') return true
      const isOver = time !== undefined && Number(time.split(';')[1]) <= now()
      return signature === signatureOf(bucket, key, time) && !isOver
    },

    /** Keys are of any length and letter case, which not every disk keeps apart. */
    fileOf: (bucket: string, key: string) =>
      path.join(dataDir, 'objects', createHash('sha256').update(`${bucket}/${key}`).digest('hex')),
  }
}

export type ObjectStore = ReturnType<typeof createObjectStore>
