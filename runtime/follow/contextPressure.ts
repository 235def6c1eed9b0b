/*
 * Turns usage records into a measure of how full a model's context is, and keeps the latest one
 * for each session. A listener first gets a baseline of the known sessions and then each change as
 * it is set.
 */
import { isUpdate } from '../../agent'
import type { SessionRecord } from '../../agent'
import type { ContextPressure, ControlItem } from '../../src/shared/localRuntime'

/** How full a model's memory is, when the record tells it. */
export function pressureIn(record: SessionRecord): ContextPressure | undefined {
  // Other records say nothing about usage and give undefined, which callers can filter out.
  if (!isUpdate(record) || record.update.sessionUpdate !== 'usage_update') return undefined
  const { used, size } = record.update as unknown as { used: number; size: number }
  return { pressureTokens: used, contextWindow: size }
}

/** The same for all sessions that are in memory. */
export function createPressureBoard() {
  const known = new Map<string, ContextPressure>()
  const listeners = new Set<(item: ControlItem) => void>()
  return {
    set(sessionId: string, value: ContextPressure): void {
      known.set(sessionId, value)
      for (const tell of listeners)
        tell({ type: 'projection', sessionId, key: 'contextPressure', value })
    },
    // Listeners aren't told; the session is just missing from the next baseline.
    forget: (sessionId: string) => void known.delete(sessionId),
    listen(tell: (item: ControlItem) => void): () => void {
      const projections = [...known].map(
        ([id, contextPressure]) => [id, { values: { contextPressure } }] as const,
      )
      // The baseline goes out before the listener joins, and nothing is awaited between them, so
      // no change can slip in ahead of it or get lost.
      tell({ type: 'baseline', value: { projections: Object.fromEntries(projections) } })
      listeners.add(tell)
      return () => listeners.delete(tell)
    },
  }
}

export type PressureBoard = ReturnType<typeof createPressureBoard>
