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

/** A piece of a text, which more of the same may follow. */
export const isPiece = (record: SessionRecord): boolean => textKey(record) !== undefined

export const continues = (more: SessionRecord, record: SessionRecord | undefined): boolean =>
  record !== undefined && isPiece(more) && textKey(more) === textKey(record)

/** Both in one; for a piece and the one that continues it. */
export function joined(record: SessionRecord, more: SessionRecord): SessionRecord {
  const [first, second] = [record, more] as [UpdateRecord, UpdateRecord]
  const content = { type: 'text', text: `${textOf(first)}${textOf(second)}` }
  return { ...first, update: { ...first.update, content } }
}

/** A past with each text in one record, which had come in thousands of pieces. */
export function joinPieces(records: readonly SessionRecord[]): SessionRecord[] {
  const whole: SessionRecord[] = []
  for (const record of records)
    if (continues(record, whole.at(-1))) whole.push(joined(whole.pop()!, record))
    else whole.push(record)
  return whole
}
