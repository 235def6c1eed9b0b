const RATE_LIMIT_PER_SEC = 100
const RATE_LIMIT_BYTES_PER_MIN = 5 * 1024 * 1024

/** Bounds the posts of a second and the bytes of a minute. */
export function createRateLimit() {
  let second = { start: 0, posts: 0 }
  let minute = { start: 0, bytes: 0 }
  return {
    allow(bytes: number): boolean {
      const now = performance.now()
      if (now - second.start >= 1_000) second = { start: now, posts: 0 }
      if (now - minute.start >= 60_000) minute = { start: now, bytes: 0 }
      if (second.posts >= RATE_LIMIT_PER_SEC) return false
      if (minute.bytes + bytes > RATE_LIMIT_BYTES_PER_MIN) return false
      second.posts++
      minute.bytes += bytes
      return true
    },
  }
}
