import { LOCAL_TURN_STALLED_MARKER } from '../../../../shared/errors'
import { resolveTurnIdleTimeoutMs } from './turnActivity'

const CHECK_INTERVAL_MS = 1_000

interface WatchedTurn {
  ended: Promise<void>
  silentFor(): number
  giveUp(error: Error): void
}

/** Gives a turn up from which nothing comes any more, such as when the network is gone. */
export function watchTurn({ ended, silentFor, giveUp }: WatchedTurn): void {
  const limit = resolveTurnIdleTimeoutMs()
  if (limit === 0) return
  const watch = setInterval(
    () => {
      if (silentFor() < limit) return
      const silence = `本地任务长时间没有任何输出（${Math.round(limit / 1000)}s），已自动中断`
      giveUp(new Error(`${LOCAL_TURN_STALLED_MARKER}: ${silence}`))
    },
    Math.min(limit, CHECK_INTERVAL_MS),
  )
  const stop = () => clearInterval(watch)
  ended.then(stop, stop)
}
