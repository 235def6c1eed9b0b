/** Workspace pictures are held as text, so their length is what counts. */
const MAX_LENGTH = 48_000_000

const cache = new Map<string, string>()
let length = 0

export const imageCacheKey = (url: string, isWorkspaceFile: boolean, sessionKey: string): string =>
  isWorkspaceFile ? `sandbox:${sessionKey}:${url}` : `url:${url}`

function forget(key: string): void {
  length -= cache.get(key)?.length ?? 0
  cache.delete(key)
}

export function getImageLoadCache(key: string): string | undefined {
  const shown = cache.get(key)
  if (shown === undefined) return
  // The map's order is that of use.
  cache.delete(key)
  cache.set(key, shown)
  return shown
}

export function setImageLoadCache(key: string, shown: string): void {
  forget(key)
  cache.set(key, shown)
  length += shown.length
  for (const oldest of cache.keys()) {
    if (length <= MAX_LENGTH) return
    forget(oldest)
  }
}

/** Call this when a task gets a prompt: the agent may write its pictures again. */
export function forgetWorkspaceImages(sessionKey: string): void {
  for (const key of cache.keys()) if (key.startsWith(`sandbox:${sessionKey}:`)) forget(key)
}
