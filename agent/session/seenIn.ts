import { isUpdate } from './records'
import type { SessionRecord } from './records'

/** The versions of the files that an agent has read or written in a conversation, by path. */
export const seenIn = (records: readonly SessionRecord[]): Map<string, string> =>
  new Map(
    records.flatMap((record) => {
      const seen = isUpdate(record) && record.meta?.seen
      return seen ? [[seen.path, seen.version]] : []
    }),
  )
