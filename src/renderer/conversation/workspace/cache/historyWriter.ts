import type { ChatHistoryCache } from '../../../../shared/hostServices'
import { diagChatReplay, digestTurns } from '../../diagnostics/chatReplayDiag'
import type { ShownTurns } from '../types'
import { writeArtifacts } from './artifactCopies'
import { createStoredTurns } from './storedTurns'

const CACHE_WRITE_DELAY_MS = 1_500

/** Keeps the stored copy of a conversation up to date. */
export function createHistoryWriter({ taskId, store }: ShownTurns) {
  const accountOf = () => window.UserStorage?.currentScopeId()
  const account = accountOf()
  const copied = new Set<string>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let writing: Promise<void> | undefined
  let isOutdated = false
  let isClosed = false

  /** The host writes for whoever is signed in, who must not get another account's conversation. */
  const mayWrite = () => !isClosed && accountOf() === account
  const stored = createStoredTurns(mayWrite)

  async function write(): Promise<void> {
    const { turns } = store
    if (!taskId() || turns.length === 0 || !mayWrite()) return
    const digest = { turnCount: turns.length, turns: digestTurns(turns) }
    diagChatReplay('cache-write', { key: taskId(), ...digest })
    // The files are worth keeping all the same.
    await stored.save(taskId(), turns).catch(() => {})
    const options = {
      cached: copied,
      mayWrite,
      // Large files take their time, and what is known of a turn is stored first.
      isOutdated: () => isOutdated,
    }
    for (const file of await writeArtifacts(taskId(), turns, options)) copied.add(file)
  }

  async function writeUntilCurrent(): Promise<void> {
    while (isOutdated) {
      isOutdated = false
      await write()
    }
  }

  /** Resolves once the turns of this moment are stored. */
  function flushHistoryCache(): Promise<void> {
    clearTimeout(timer)
    isOutdated = true
    writing ??= writeUntilCurrent()
      .catch((error: unknown) => {
        console.warn('[useChatWorkspace] flushHistoryCache failed:', error)
      })
      .finally(() => (writing = undefined))
    return writing
  }

  return {
    /** What was stored of the conversation; only what is different then is stored again. */
    async loadHistoryCache(): Promise<ChatHistoryCache | null> {
      const cached = await window.api.chatCache.loadHistory(taskId()).catch(() => null)
      stored.remember(cached)
      return cached
    },
    flushHistoryCache,
    saveLater(): void {
      clearTimeout(timer)
      timer = setTimeout(flushHistoryCache, CACHE_WRITE_DELAY_MS)
    },
    /** Another conversation begins in the same place. */
    forget(): void {
      clearTimeout(timer)
      copied.clear()
    },
    close(): void {
      clearTimeout(timer)
      isClosed = true
    },
  }
}
