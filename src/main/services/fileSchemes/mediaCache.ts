const MAX_ENTRIES = 120
const MAX_TOTAL_BYTES = 200 * 1024 * 1024
const MAX_FILE_BYTES = 20 * 1024 * 1024
const TTL_MS = 10 * 60 * 1000

export interface Media {
  bytes: Uint8Array
  contentType: string
}

/** Keeps pictures that were looked at, so that they show at once the next time. */
export function createMediaCache(now: () => number = Date.now) {
  /** The least recently used first. */
  const entries = new Map<string, Media & { time: number }>()
  const inFlight = new Map<string, Promise<Media>>()
  let totalBytes = 0

  function drop(key: string): void {
    totalBytes -= entries.get(key)?.bytes.length ?? 0
    entries.delete(key)
  }

  function getCached(key: string): Media | undefined {
    const entry = entries.get(key)
    if (!entry) return undefined
    if (now() - entry.time > TTL_MS) return void drop(key)
    entries.delete(key)
    entries.set(key, entry)
    return entry
  }

  function setCached(key: string, media: Media): void {
    if (media.bytes.length > MAX_FILE_BYTES) return
    drop(key)
    entries.set(key, { ...media, time: now() })
    totalBytes += media.bytes.length
    while (entries.size > MAX_ENTRIES || totalBytes > MAX_TOTAL_BYTES)
      drop(entries.keys().next().value!)
  }

  /** One fetch serves everybody who asks meanwhile; a failed one leaves nothing behind. */
  return async function getOrFetchMedia(
    key: string,
    fetcher: () => Promise<Media>,
  ): Promise<Media & { fromCache: boolean }> {
    const known = getCached(key) ?? inFlight.get(key)
    if (known) return { ...(await known), fromCache: true }
    const running = fetcher()
    inFlight.set(key, running)
    try {
      const media = await running
      setCached(key, media)
      return { ...media, fromCache: false }
    } finally {
      inFlight.delete(key)
    }
  }
}
