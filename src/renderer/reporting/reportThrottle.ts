const MAX_TRACKED_KEYS = 200

interface ThrottleOptions {
  windowMs?: number
  maxPerWindow?: number
  now?: () => number
}

/** Lets each key through a few times in a window, which begins with its first report. */
export function createReportThrottle(options: ThrottleOptions = {}) {
  const { windowMs = 60_000, maxPerWindow = 3, now = Date.now } = options
  const windows = new Map<string, { start: number; count: number }>()

  return function allowReport(key: string): boolean {
    const time = now()
    const current = windows.get(key)
    if (current && time - current.start < windowMs) return current.count++ < maxPerWindow
    if (!current && windows.size >= MAX_TRACKED_KEYS) windows.clear()
    windows.set(key, { start: time, count: 1 })
    return true
  }
}
