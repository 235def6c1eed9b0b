import { isUpdate, isUserMessage } from './records'
import type { Happening } from './records'
import type { Transcript } from './transcript'

/** Ends a turn that a crash cut off, with its open tool calls, so that the session can go on. */
export function endBrokenTurn({ records, append }: Transcript, reason: string): void {
  // Something may have been said after the end.
  const turn = records.slice(records.findLastIndex(isUserMessage))
  const last = turn.at(-1)
  if (!last || !turn.every(isUpdate)) return
  const keep = (happening: Happening) =>
    append({
      offset: records.at(-1)!.offset + 1,
      time: Date.now(),
      requestId: last.requestId,
      ...happening,
    })
  const openCalls = new Set<unknown>()
  for (const { update } of turn) {
    if (update.sessionUpdate === 'tool_call') openCalls.add(update.toolCallId)
    else if (update.sessionUpdate === 'tool_call_update') openCalls.delete(update.toolCallId)
  }
  const content = [{ type: 'content', content: { type: 'text', text: reason } }]
  for (const toolCallId of openCalls)
    keep({
      update: { sessionUpdate: 'tool_call_update', toolCallId, status: 'failed', content },
    })
  keep({ update: { sessionUpdate: 'session_info_update', status: 'error', message: reason } })
  keep({ stopReason: 'error' })
}
