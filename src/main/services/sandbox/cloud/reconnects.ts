/*
 * Retries a lost agent connection and tells listeners how that ended. A loss puts the core in the
 * 'reconnecting' state and emits 'lost', then restore is tried with the core's last connect info.
 * Success emits 'reconnected'; running out of attempts sets the 'error' state, reports the failure
 * and emits 'reconnectFailed'.
 */
import { hostLog } from '../../log/hostLog'
import { reportError } from '../../report'
import type { ConnectInfo } from '../sessionClient'
import { runWithBackoff } from './backoff'
import type { ClientCore } from './clientCore'
import { buildConnectFailureReport } from './connectErrors'

const DELAYS_MS = [2_000, 5_000, 10_000]

/** Brings a lost connection back, and says when that can't be done. */
export function createReconnects(core: ClientCore, restore: (info: ConnectInfo) => Promise<void>) {
  let running: Promise<void> | undefined

  function giveUp(trigger: string, error: unknown, attempt: number): void {
    core.setConnectionState('error')
    const sessionId = core.lastInfo?.sessionId
    reportError(
      buildConnectFailureReport({ error, stage: 'reconnect', attempt, trigger, sessionId }),
    )
    core.emit('reconnectFailed')
  }

  async function reconnect(reason: string): Promise<void> {
    const { lastInfo: info, epoch } = core
    // Without earlier connect info there is nothing to restore, so this fails at once and is
    // reported as attempt 1.
    if (!info) return giveUp(reason, new Error('缺少上次连接信息，无法重连'), 1)
    const outcome = await runWithBackoff(DELAYS_MS, () => restore(info), {
      // A session that the agent has given up can't come back.
      shouldAbort: () => core.epoch !== epoch || core.connectionState !== 'reconnecting',
      onAttemptFailed: (index, error) =>
        hostLog.warn(`[sessionService] reconnect attempt ${index + 1}:`, (error as Error).message),
    })
    // Once the epoch has moved on, the outcome no longer concerns the current connection, so
    // neither event goes out.
    if (core.epoch !== epoch) return
    if (outcome.ok) core.emit('reconnected')
    else if (!outcome.aborted && core.connectionState === 'reconnecting')
      giveUp(reason, outcome.lastError, outcome.attempts)
  }

  return {
    running: () => running,
    start(reason: string): void {
      core.setConnectionState('reconnecting')
      core.emit('lost', reason)
      const own = reconnect(reason)
        .catch((error: unknown) => hostLog.error('[sessionService] reconnect failed:', error))
        .finally(() => {
          // A later start() may have replaced this run; comparing with own keeps an old run from
          // clearing the newer one.
          if (running === own) running = undefined
        })
      running = own
    },
  }
}
