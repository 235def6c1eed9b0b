import type { ChatHistoryCache } from '../../../../shared/hostServices'
import type { ChatTurn } from '../../chatTurn'

type Hydrate = { mode: 'hydrate'; turns: ChatTurn[] }

type Cached = Pick<ChatHistoryCache, 'turns'> | null | undefined

function hydrateFrom(cached: Cached): Hydrate | undefined {
  if (!Array.isArray(cached?.turns) || cached.turns.length === 0) return undefined
  return { mode: 'hydrate', turns: cached.turns as ChatTurn[] }
}

/** What is left to show when the agent's session can't be reached. */
export const decideRestoreFallback = (cached: Cached): Hydrate | { mode: 'error' } =>
  hydrateFrom(cached) ?? { mode: 'error' }

/** What is shown until the agent's session has come back. */
export function decideCacheFirstRestore(
  cached: Cached,
  isWorkspaceInitialized: boolean,
): Hydrate | { mode: 'reuse' | 'waiting' } {
  if (isWorkspaceInitialized) return { mode: 'reuse' }
  return hydrateFrom(cached) ?? { mode: 'waiting' }
}
