/*
 * Drops repeated lines from the file log. Each call is reduced to a key of level and text, and a
 * map holds when the key's window began and how many calls were folded since. The hook puts that
 * count in front of the next line it lets through.
 */
import type { LogHook, LogLevel } from './hostLog'

const LOG_DEDUPE_WINDOW_MS = 60_000
const KEY_TEXT_MAX = 200
const STATE_MAX = 2_000

function keyText(value: unknown): string {
  // An error as JSON would be '{}', and all errors would look alike.
  if (value instanceof Error) return `${value.message}\n${value.stack ?? ''}`
  if (typeof value !== 'object' || value === null) return String(value)
  try {
    return JSON.stringify(value)
  } catch {
    return String(value)
  }
}

/** Lines that differ only in numbers share a key. */
const buildLogDedupeKey = (level: LogLevel, data: unknown[]): string =>
  `${level}|${data.map(keyText).join(' ').replace(/\d+/g, '#').slice(0, KEY_TEXT_MAX)}`

/** Keeps the first of a run of like lines in each window, and counts the others. */
export function createLogDedupe(windowMs = LOG_DEDUPE_WINDOW_MS) {
  const state = new Map<string, { windowStart: number; folded: number }>()
  return {
    decide(level: LogLevel, data: unknown[], now = performance.now()) {
      const key = buildLogDedupeKey(level, data)
      const entry = state.get(key)
      // The window runs from the line that was kept; repeats do not extend it, so a steady stream
      // still shows about once a minute.
      if (entry && now - entry.windowStart < windowMs) {
        entry.folded++
        return { keep: false, foldedBefore: 0 }
      }
      // Clearing walks the whole map, so it waits until the map is large, and it removes only
      // entries whose window is over.
      if (state.size > STATE_MAX)
        for (const [old, { windowStart }] of state)
          if (now - windowStart >= windowMs) state.delete(old)
      state.set(key, { windowStart: now, folded: 0 })
      // The entry was fetched before the clearing, so its count survives even if the map has just
      // lost it.
      return { keep: true, foldedBefore: entry?.folded ?? 0 }
    },
  }
}

export function createDedupeHook(): LogHook {
  const dedupe = createLogDedupe()
  return (call, sink) => {
    if (sink !== 'file') return call
    const { keep, foldedBefore } = dedupe.decide(call.level, call.data)
    if (!keep) return undefined
    if (foldedBefore === 0) return call
    return { ...call, data: [`(已折叠 ${foldedBefore} 条同类重复日志)`, ...call.data] }
  }
}
