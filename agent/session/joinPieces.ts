import { isUpdate } from './records'
import type { SessionRecord, UpdateRecord } from './records'

const PIECES = new Set(['agent_message_chunk', 'agent_thought_chunk'])

const textOf = ({ update }: UpdateRecord) => (update.content as { text?: string } | undefined)?.text

/** The same for all pieces of one text; undefined for anything else. */
function textKey(record: SessionRecord): string | undefined {
  if (!isUpdate(record) || textOf(record) === undefined) return undefined
  const { update, requestId, meta } = record
  if (!PIECES.has(update.sessionUpdate)) return undefined
  return [update.sessionUpdate, update.messageId, requestId, meta?.parentToolUseId].join()
}

function withMore(record: UpdateRecord, more: UpdateRecord): UpdateRecord {
  const content = { type: 'text', text: `${textOf(record)}${textOf(more)}` }
  return { ...record, update: { ...record.update, content } }
}

/** A past with each text in one record, which had come in thousands of pieces. */
export function joinPieces(records: readonly SessionRecord[]): SessionRecord[] {
  const joined: SessionRecord[] = []
  let lastKey: string | undefined
  for (const record of records) {
    const key = textKey(record)
    if (key !== undefined && key === lastKey)
      joined.push(withMore(joined.pop() as UpdateRecord, record as UpdateRecord))
    else joined.push(record)
    lastKey = key
  }
  return joined
}
