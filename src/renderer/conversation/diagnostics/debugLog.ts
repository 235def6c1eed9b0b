import { pageStore } from '../../classic/storage/pageStore'

const DEBUG_STORAGE_KEY = 'crvDebug'

export type DebugScope = 'artifact' | 'image' | 'canvas' | 'widget'

function parseScopes(value?: string | null): 'all' | Set<string> {
  const text = value?.trim().toLowerCase() ?? ''
  if (['1', 'true', 'all'].includes(text)) return 'all'
  const names = text.split(',').map((name) => name.trim())
  return new Set(names.filter(Boolean))
}

/** A stored choice goes before the flags file of the host. */
const readScopes = () =>
  parseScopes(pageStore.read(DEBUG_STORAGE_KEY) || globalThis.window?.__crvDebugFlags?.crvDebug)

/** Fixed for the life of the page. */
const SCOPES = readScopes()

export const isDebugEnabled = (scope: DebugScope): boolean => SCOPES === 'all' || SCOPES.has(scope)

/** Prints a line when its topic is switched on; only then is the payload built. */
export function debugLog(scope: DebugScope, label: string, payload?: () => unknown): void {
  if (!isDebugEnabled(scope)) return
  try {
    console.log(label, ...(payload ? [JSON.stringify(payload(), null, 2)] : []))
  } catch {
    // A trace must not disturb what it traces.
  }
}
