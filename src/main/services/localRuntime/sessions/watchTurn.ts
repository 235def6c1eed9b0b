import { LOCAL_TURN_STALLED_MARKER } from '../../../../shared/errors'
import { resolveTurnIdleTimeoutMs } from './turnActivity'

const CHECK_INTERVAL_MS = 1_000

interface WatchedTurn {
  ended: Promise<void>
  /** Since it was last asked. */
  wasAlive(): boolean
  giveUp(error: Error): void
}

/**
 * Gives a turn up from which nothing comes any more, such as when the network is gone. Silence is counted
 * in looks: while the machine sleeps the clock goes on, but not the agent.
 */
export function watchTurn({ ended, wasAlive, giveUp }: WatchedTurn): void {
  const limit = resolveTurnIdleTimeoutMs()
  if (limit === 0) return
  const interval = Math.min(limit, CHECK_INTERVAL_MS)
  let silentMs = 0
  const watch = setInterval(() => {
    silentMs = wasAlive() ? 0 : silentMs + interval
    if (silentMs < limit) return
    const silence = `本地任务长时间没有任何输出（${Math.round(limit / 1000)}s），已自动中断`
    giveUp(new Error(`${LOCAL_TURN_STALLED_MARKER}: ${silence}`))
  }, interval)
  const stop = () => clearInterval(watch)
  ended.then(stop, stop)
}
