/*
 * Fails tool calls once the turn and the call itself have both been silent for more than five
 * minutes. The returned function remembers its last scan, so frequent calls cost little: it looks
 * at most once in five seconds.
 */
import { t } from '../../../i18n'
import type { ChatTurn } from '../../chatTurn'
import { blocksOf } from '../blocks'
import { isRunning } from './isRunning'

const TOOL_CALL_IDLE_TIMEOUT_MS = 300_000
const STALE_SCAN_INTERVAL_MS = 5_000

const isSilentSince = (time: number) => Date.now() - time > TOOL_CALL_IDLE_TIMEOUT_MS

/** Gives up tool calls of which nothing has been heard for long, while the turn is silent too. */
export function createStaleScan() {
  let lastScanAt = 0
  return function markStaleToolCalls(turn: ChatTurn): void {
    if (Date.now() - lastScanAt < STALE_SCAN_INTERVAL_MS) return
    lastScanAt = Date.now()
    // A turn without any recorded activity does not stop the scan; its calls are then judged by
    // their own times.
    if (turn.lastContentActivityAt && !isSilentSince(turn.lastContentActivityAt)) return
    for (const call of blocksOf(turn, 'tool_call', isRunning))
      if (isSilentSince(call.lastUpdateAt ?? call.createdAt))
        Object.assign(call, {
          status: 'failed',
          timeoutReason: 'tool_call_idle_timeout',
          errorMessage: t('chat.errors.toolCallTimeout'),
        })
  }
}
