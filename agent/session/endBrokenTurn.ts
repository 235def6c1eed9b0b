import { isUpdate } from './records'
import type { Happening } from './records'
import type { Transcript } from './transcript'

/** Ends a turn that a crash cut off, with its open tool calls, so that the session can go on. */
export function endBrokenTurn({ records, append }: Transcript, reason: string): void {
  const last = records.at(-1)
  if (!last || !isUpdate(last)) return
  const keep = (happening: Happening) =>
    append({
      offset: records.at(-1)!.offset + 1,
      time: Date.now(),
      requestId: last.requestId,
      ...happening,
    })
  const openCalls = new Set<unknown>()
  for (const record of records) {
    if (!isUpdate(record)) openCalls.clear()
    else if (record.update.sessionUpdate === 'tool_call') openCalls.add(record.update.toolCallId)
    else if (record.update.sessionUpdate === 'tool_call_update')
      openCalls.delete(record.update.toolCallId)
  }
  const content = [{ type: 'content', content: { type: 'text', text: reason } }]
  for (const toolCallId of openCalls)
    keep({
      update: { sessionUpdate: 'tool_call_update', toolCallId, status: 'failed', content },
    })
  keep({ update: { sessionUpdate: 'session_info_update', status: 'error', message: reason } })
  keep({ stopReason: 'error' })
}
