/*
 * Reads and writes page storage under keys that carry the current account's scope, so one logical
 * key leads to a separate entry for each account. The scope is looked up anew at each operation,
 * and a caller may keep one instance across sign-ins. When storage fails, reads give the fallback
 * or null and writes are dropped, without an exception for the caller. Older data come in through
 * recoverToCurrentScope, which sets the claim mark, or through migrateLegacyKey, which only
 * respects it.
 */
import { diagnose, sizeOf } from './diagnostics'
import { CLAIMED_KEY, recoverLegacyData } from './legacyRecovery'
import { log } from '../text/hostLog'
import { readScopeId, scopedKey } from './scope'

/** Page storage with an account's data apart from every other account's. */
export function createUserStorage() {
  // Serves only to report a change; no key is built from it.
  let lastScope: string | undefined

  /** Computed for every operation, so that a change of account counts from the next one. */
  function currentScopeId(): string {
    const scope = readScopeId()
    if (lastScope !== undefined && lastScope !== scope)
      diagnose('SCOPE_CHANGED', { from: lastScope, to: scope })
    lastScope = scope
    return scope
  }
  // For account 7, 'tasks' becomes 'qf_u:7:tasks'.
  const keyOf = (logicalKey: string) => scopedKey(currentScopeId(), logicalKey)

  function warn(operation: string, error: unknown): void {
    console.warn(`[UserStorage] ${operation} failed:`, error)
  }

  return {
    get<T = any>(logicalKey: string, fallback: T | null = null): T | null {
      const physicalKey = keyOf(logicalKey)
      try {
        const text = localStorage.getItem(physicalKey)
        // Empty text is treated like a missing entry and gives the fallback, while a stored 'null'
        // gives null.
        const value = text ? (JSON.parse(text) as T | null) : fallback
        diagnose(`get ${logicalKey}`, { physicalKey, hit: text !== null, ...sizeOf(value) })
        return value
      } catch (error) {
        warn(`get(${logicalKey})`, error)
        diagnose(`get ${logicalKey} FAIL`, { physicalKey, err: (error as Error).message })
        return fallback
      }
    },
    getRaw(logicalKey: string): string | null {
      try {
        return localStorage.getItem(keyOf(logicalKey))
      } catch {
        return null
      }
    },
    set(logicalKey: string, value: unknown): void {
      const physicalKey = keyOf(logicalKey)
      try {
        // The value is serialised before anything is written, so a circular one throws here and
        // leaves the old entry in place.
        localStorage.setItem(physicalKey, JSON.stringify(value))
        diagnose(`set ${logicalKey}`, { physicalKey, ...sizeOf(value) })
      } catch (error) {
        warn(`set(${logicalKey})`, error)
        diagnose(`set ${logicalKey} FAIL`, { physicalKey, err: (error as Error).message })
      }
    },
    setRaw(logicalKey: string, text: string): void {
      const physicalKey = keyOf(logicalKey)
      try {
        localStorage.setItem(physicalKey, text)
        diagnose(`setRaw ${logicalKey}`, { physicalKey, bytes: text.length })
      } catch (error) {
        warn(`setRaw(${logicalKey})`, error)
      }
    },
    remove(logicalKey: string): void {
      const physicalKey = keyOf(logicalKey)
      try {
        localStorage.removeItem(physicalKey)
        diagnose(`remove ${logicalKey}`, { physicalKey })
      } catch {}
    },
    clearCurrentScope(): void {
      // An empty logical key gives 'qf_u:7:'. The closing colon keeps the entries of account 70
      // out of the match.
      const prefix = keyOf('')
      try {
        // The names are collected before the first removal, so the walk doesn't depend on a
        // storage that shrinks under it.
        const own = Object.keys(localStorage).filter((key) => key.startsWith(prefix))
        for (const key of own) localStorage.removeItem(key)
      } catch {}
    },
    /** Moves data from before accounts were kept apart; nothing that an account already claimed. */
    migrateLegacyKey(legacyKey: string, logicalKey: string): void {
      const target = keyOf(logicalKey)
      try {
        const text = localStorage.getItem(legacyKey)
        // Any entry at the target counts as taken, even an empty list, whereas the recovery would
        // fill that one.
        const isTaken = localStorage.getItem(target) !== null || localStorage.getItem(CLAIMED_KEY)
        if (isTaken || text === null) return
        // Writing comes first: if it throws, the old entry has not been removed yet.
        localStorage.setItem(target, text)
        localStorage.removeItem(legacyKey)
        log(`[UserStorage] 迁移 ${legacyKey} → ${target}`)
      } catch (error) {
        warn(`migrateLegacyKey(${legacyKey})`, error)
      }
    },
    currentScopeId,
    recoverToCurrentScope: (): boolean => recoverLegacyData(currentScopeId()),
  }
}

export type UserStorage = ReturnType<typeof createUserStorage>
