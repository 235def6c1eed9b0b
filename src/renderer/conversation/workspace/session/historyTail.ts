import type { Ref } from 'vue'
import type { MessageStore } from '../../store/useMessageStore'

const HISTORY_TAIL_GRACE_MS = 3_000
/** An agent that was heard of lately may still be thinking. */
const LIVE_TAIL_IDLE_MS = 60_000

/** Ends a replayed last turn that nobody ends: the agent had not finished it when it was stored. */
export function createHistoryTail(
  { turns, endTurn }: Pick<MessageStore, 'turns' | 'endTurn'>,
  /** Its agent is known to work on it still. */
  isPrompting: Readonly<Ref<boolean>>,
) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let isAgentHeard = false

  function check(): void {
    const turn = turns.at(-1)
    if (!turn?.isHistory || turn.status !== 'streaming') return
    // Negative when the clock was set back.
    const idleMs = Math.abs(Date.now() - (turn.lastContentActivityAt ?? 0))
    const graceMs = isAgentHeard ? LIVE_TAIL_IDLE_MS : HISTORY_TAIL_GRACE_MS
    if (isPrompting.value || idleMs < graceMs) return watch()
    // Lets a late piece of the past open the turn again.
    turn.syntheticEnded = true
    endTurn('end_turn')
  }

  const stop = () => clearTimeout(timer)

  function watch(): void {
    stop()
    timer = setTimeout(check, HISTORY_TAIL_GRACE_MS)
  }

  return { watch, stop, noteAgentHeard: () => void (isAgentHeard = true) }
}

export type HistoryTail = ReturnType<typeof createHistoryTail>
