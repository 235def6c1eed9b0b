// The sizes of a task's files are kept for a day, so that its cards show them before any listing arrives.
import { wait } from '../../../shared/wait'
import { pageStore } from '../../classic/storage/pageStore'
import { cacheKeyOf, fetchScan, shareScan } from './workspaceScan'

const PERSIST_KEY_PREFIX = 'corvale:workspace-file-sizes:'
const PERSIST_TTL_MS = 24 * 60 * 60 * 1000
/** In characters. Page storage holds five million, and the list of tasks must always fit too. */
const MOST_KEPT = 1_000_000
const PREFETCH_POLL_MS = 250
const PREFETCH_TIMEOUT_MS = 8_000

const storageKey = (sessionKey?: string) => PERSIST_KEY_PREFIX + cacheKeyOf(sessionKey)

/** Outdated sizes go, and beyond the limit the oldest. */
function makeRoom(needed: number): void {
  const kept = pageStore
    .keys(PERSIST_KEY_PREFIX)
    .map((key) => ({ key, text: pageStore.read(key) ?? '' }))
    .map(({ key, text }) => ({
      key,
      size: text.length,
      at: Number(/"at":(\d+)/.exec(text)?.[1] ?? 0),
    }))
    .sort((one, other) => other.at - one.at)
  let total = needed
  for (const { key, size, at } of kept) {
    total += size
    if (total > MOST_KEPT || Date.now() - at > PERSIST_TTL_MS) pageStore.remove(key)
  }
}

export function persistWorkspaceFileSizes(
  sessionKey: string | undefined,
  sizes: ReadonlyMap<string, number>,
): void {
  if (sizes.size === 0) return
  const record = { at: Date.now(), sizes: Object.fromEntries(sizes) }
  const text = JSON.stringify(record)
  pageStore.remove(storageKey(sessionKey))
  makeRoom(text.length)
  if (text.length <= MOST_KEPT) pageStore.write(storageKey(sessionKey), text)
}

export function readPersistedWorkspaceFileSizes(
  sessionKey?: string,
): Map<string, number> | undefined {
  const key = storageKey(sessionKey)
  const record = pageStore.readJson<{ at?: number; sizes?: Record<string, number> }>(key)
  if (!record?.sizes) return undefined
  if (Date.now() - (record.at ?? 0) > PERSIST_TTL_MS) {
    pageStore.remove(key)
    return undefined
  }
  return new Map(Object.entries(record.sizes).filter(([, size]) => Number.isFinite(size)))
}

/** Asks until a session that is being set up can list its files. */
export async function prefetchWorkspaceFileSizes(sessionKey?: string): Promise<void> {
  if (readPersistedWorkspaceFileSizes(sessionKey)) return
  const deadline = Date.now() + PREFETCH_TIMEOUT_MS
  for (;;) {
    const scan = await fetchScan(sessionKey)
    // Also one that is known to be empty.
    if (scan.paths) {
      persistWorkspaceFileSizes(sessionKey, scan.sizes)
      shareScan(sessionKey, Promise.resolve(scan))
      return
    }
    if (Date.now() >= deadline) return
    await wait(PREFETCH_POLL_MS)
  }
}
