import type { AgentUpdate, StopReason, UpdateMeta } from '../types'

interface RecordPlace {
  /** Its place in the session's history. */
  offset: number
  time: number
  /** The same for everything in one turn. */
  requestId: string
}

/** What an agent did or heard. */
interface Update {
  update: AgentUpdate
  meta?: UpdateMeta
}

interface TurnEnd {
  stopReason: StopReason
}

export type Happening = Update | TurnEnd

export type UpdateRecord = RecordPlace & Update

/** A session's history consists of these, and so does what it tells while it runs. */
export type SessionRecord = RecordPlace & Happening

export const isUpdate = (record: SessionRecord): record is UpdateRecord => 'update' in record

export const isUserMessage = (record: SessionRecord): record is UpdateRecord =>
  isUpdate(record) && record.update.sessionUpdate === 'user_message_chunk'
