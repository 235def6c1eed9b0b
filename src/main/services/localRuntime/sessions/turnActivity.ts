import type { FollowItem } from '../../../../shared/localRuntime'

const DEFAULT_TURN_IDLE_TIMEOUT_MS = 10 * 60_000

let isOverrideTold = false

/** How long a turn may be silent; 0 for ever. */
export function resolveTurnIdleTimeoutMs(): number {
  const override = Number(process.env.CORVALE_LOCAL_TURN_IDLE_MS)
  if (!override || !Number.isFinite(override)) return DEFAULT_TURN_IDLE_TIMEOUT_MS
  const limit = Math.max(0, override)
  if (!isOverrideTold)
    console.warn(`[zuv] 空闲看门狗阈值被 CORVALE_LOCAL_TURN_IDLE_MS 覆盖为 ${limit}ms（仅诊断用）`)
  isOverrideTold = true
  return limit
}

/** Signs of life of the sessions, each by its id. */
export function createTurnActivity() {
  /** Sessions that gave one since somebody last looked. */
  const heard = new Set<string>()
  const tools = new Map<string, Set<string>>()

  const note = (sessionId: string) => void heard.add(sessionId)
  const forget = (sessionId: string) => {
    heard.delete(sessionId)
    tools.delete(sessionId)
  }

  return {
    note,
    forget,
    forgetAll(): void {
      heard.clear()
      tools.clear()
    },
    hear(sessionId: string, item: FollowItem): void {
      note(sessionId)
      if (item.type !== 'event') return
      const { event } = item
      const running = tools.get(sessionId) ?? new Set()
      if (event.type === 'tool/call') tools.set(sessionId, running.add(event.data.callId))
      if (event.type === 'tool/result')
        running.delete(event.data.callId ?? event.data.message.toolCallId)
      if (event.type === 'turn/end') tools.delete(sessionId)
    },
    /** Since the last look; a tool may work quietly. */
    wasAlive: (sessionId: string): boolean =>
      heard.delete(sessionId) || Boolean(tools.get(sessionId)?.size),
  }
}

export type TurnActivity = ReturnType<typeof createTurnActivity>
