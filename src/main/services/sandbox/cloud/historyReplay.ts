import { setTimeout as wait } from 'node:timers/promises'
import { isHistory } from '../../../../shared/session'
import type { SessionNotification } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import { makeHistoryKey } from './historyKey'

const QUIET_MS = 200
const QUIET_POLL_MS = 30
const QUIET_LIMIT_MS = 8_000
const SYNTHETIC_ENDTURN_DELAY_MS = 3_000

const END_TURN = '__spindrel_session_end_turn'

export const endTurnUpdate = (stopReason = 'end_turn') => ({ sessionUpdate: END_TURN, stopReason })

interface HistoryReplayOptions {
  skip: boolean
  isPrompting(): boolean
  isStreamClosed(): boolean
  deliver(frame: SessionNotification): void
}

/**
 * Holds back what the agent streams of a session's past until it has gone quiet, then delivers it in
 * order, each frame once. What comes later passes straight through.
 */
export function createHistoryReplay({ skip, deliver, ...options }: HistoryReplayOptions) {
  const buffer: SessionNotification[] = []
  const live: SessionNotification[] = []
  const seen = new Set<string>()
  let lastCapture = 0
  let isOpen = false
  let syntheticEnd: NodeJS.Timeout | undefined

  /** False for a frame that came before. */
  function remember(frame: SessionNotification): boolean {
    const key = makeHistoryKey(frame)
    if (seen.has(key)) return false
    seen.add(key)
    return true
  }

  function acceptLive(frame: SessionNotification): void {
    clearTimeout(syntheticEnd)
    if (isOpen) deliver(frame)
    else live.push(frame)
  }

  function accept(frame: SessionNotification): void {
    if (!isHistory(frame)) return acceptLive(frame)
    if (!remember(frame)) return
    if (!isOpen) {
      buffer.push(frame)
      lastCapture = performance.now()
    } else if (!skip) deliver(frame)
  }

  /** A past that breaks off inside a turn gets the end that it lacks. */
  function closeLastTurn(sessionId: string): void {
    const kinds = buffer.map((frame) => frame.update?.sessionUpdate)
    const count = (kind: string) => kinds.filter((one) => one === kind).length
    if (count('user_message_chunk') <= count(END_TURN)) return
    const isFinished = kinds.lastIndexOf('usage_update') > kinds.lastIndexOf('user_message_chunk')
    const frame: SessionNotification = {
      sessionId,
      update: endTurnUpdate(),
      _meta: { 'spindrel-ext': { mode: 'history', synthetic: true } },
    }
    const delay = isFinished ? 0 : SYNTHETIC_ENDTURN_DELAY_MS
    syntheticEnd = setTimeout(() => deliver(frame), delay)
  }

  return {
    accept,
    /** For a frame that is known to be new, whatever it says of itself. */
    acceptLive,
    captured: () => buffer.length,

    /** False when frames kept coming for too long; the replay then starts all the same. */
    async waitForQuiet(): Promise<boolean> {
      const start = performance.now()
      lastCapture ||= start
      while (performance.now() - lastCapture < QUIET_MS && !options.isStreamClosed()) {
        if (performance.now() - start >= QUIET_LIMIT_MS) return false
        await wait(QUIET_POLL_MS)
      }
      return true
    },

    open(sessionId: string, isAnswering = false): void {
      isOpen = true
      if (options.isPrompting() && buffer.length > 0)
        hostLog.warn(
          `[sessionService] ${buffer.length} history frames not replayed during a prompt`,
        )
      else if (!skip) {
        buffer.forEach(deliver)
        if (!isAnswering) closeLastTurn(sessionId)
      }
      buffer.length = 0
      live.splice(0).forEach(acceptLive)
    },
    dispose: () => clearTimeout(syntheticEnd),
  }
}

export type HistoryReplay = ReturnType<typeof createHistoryReplay>
