const HOST_STARTUP_FAILURE_LIMIT = 5
export const HOST_STARTUP_COOLDOWN_MS = 60_000
const HOST_STABLE_MS = 30_000

interface BreakerState {
  failures: number
  lastReason: string
  blockedUntil: number
}

const breakerStates = new Map<string, BreakerState>()

/** Holds back starts in a home where one after the other fails. */
export function startBreaker(home: string) {
  const state = breakerStates.get(home) ?? { failures: 0, lastReason: '', blockedUntil: 0 }
  breakerStates.set(home, state)
  return {
    assertClosed(): void {
      const seconds = Math.ceil((state.blockedUntil - performance.now()) / 1000)
      if (seconds <= 0) return
      const reason = state.lastReason && `，上次失败原因：${state.lastReason}`
      throw new Error(`zuv host 连续启动失败，已暂停自动重启（${seconds}s 后重试）${reason}`)
    },

    /** Answers how often it failed in a row when that was once too often, else 0. */
    countExit(lifetimeMs: number, reason: string): number {
      state.failures = lifetimeMs > HOST_STABLE_MS ? 1 : state.failures + 1
      state.lastReason = reason
      if (state.failures < HOST_STARTUP_FAILURE_LIMIT) return 0
      state.blockedUntil = performance.now() + HOST_STARTUP_COOLDOWN_MS
      state.failures = 0
      return HOST_STARTUP_FAILURE_LIMIT
    },
  }
}
