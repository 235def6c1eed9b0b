import { messageOf } from '../../../shared/messageOf'
import { say } from './say'

const SYNCED_FINGERPRINT_TTL_MS = 30 * 24 * 60 * 60 * 1000
const SYNCED_FINGERPRINT_MAX_PER_SESSION = 50

interface Fingerprint {
  contentHash: string
  syncedAt: number
}

const isFresh = ({ syncedAt }: Fingerprint) => Date.now() - syncedAt <= SYNCED_FINGERPRINT_TTL_MS

interface FingerprintOptions<T> {
  storageKey: string
  /** What the log calls them. */
  name: string
  isComplete?: (record: Partial<T>) => boolean
}

/** What was sent already, by content, so that it is recognised after a reload too. */
export function createFingerprints<T extends Fingerprint>(options: FingerprintOptions<T>) {
  const { storageKey, name, isComplete = () => true } = options
  let records: Map<string, T> | undefined

  const counts = (record: Partial<T> | null): record is T =>
    typeof record?.contentHash === 'string' &&
    typeof record.syncedAt === 'number' &&
    isFresh(record as T) &&
    isComplete(record)

  function read(): Map<string, T> {
    try {
      const stored: unknown = JSON.parse(localStorage.getItem(storageKey) || '{}')
      if (typeof stored !== 'object' || !stored || Array.isArray(stored)) return new Map()
      return new Map(Object.entries(stored).filter(([, record]) => counts(record)))
    } catch (error) {
      say(`读取${name}失败（重置）: ${messageOf(error)}`)
      return new Map()
    }
  }

  const load = () => (records ??= read())

  function persist(): void {
    try {
      localStorage.setItem(storageKey, JSON.stringify(Object.fromEntries(load())))
    } catch (error) {
      say(`持久化${name}失败（静默降级）: ${messageOf(error)}`)
    }
  }

  function prune(sessionId: string): void {
    const own = [...load()].filter(([key]) => key.startsWith(`${sessionId}|`))
    own.sort(([, one], [, other]) => one.syncedAt - other.syncedAt)
    for (const [key] of own.slice(0, -SYNCED_FINGERPRINT_MAX_PER_SESSION)) load().delete(key)
  }

  return {
    /** The record of this very content. */
    find(key: string, contentHash: string): T | undefined {
      const record = load().get(key)
      if (record?.contentHash !== contentHash) return undefined
      if (isFresh(record)) return record
      load().delete(key)
      persist()
      return undefined
    },
    keep(sessionId: string, key: string, record: Omit<T, 'syncedAt'>): void {
      load().set(key, { ...record, syncedAt: Date.now() } as T)
      prune(sessionId)
      persist()
    },
    forget(isMeant: (key: string) => boolean): void {
      const meant = [...load().keys()].filter(isMeant)
      for (const key of meant) load().delete(key)
      if (meant.length > 0) persist()
    },
    clear(): void {
      records = new Map()
      try {
        localStorage.removeItem(storageKey)
      } catch (error) {
        say(`清空持久化指纹失败: ${messageOf(error)}`)
      }
    },
  }
}
