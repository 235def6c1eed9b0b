import { appendFileSync, existsSync, mkdirSync, readFileSync } from 'node:fs'
import path from 'node:path'
import type { SessionRecord } from './records'

export interface Transcript {
  readonly records: readonly SessionRecord[]
  /** Keeps the record before it returns. */
  append(record: SessionRecord): void
}

const isRecord = (value: unknown): value is SessionRecord =>
  typeof value === 'object' && value !== null && ('update' in value || 'stopReason' in value)

/** A session's past in a file, a line for each record. Lines that can't be read are passed over. */
export function openTranscript(
  file: string,
  /** Understands lines that were written in another form. */
  convert: (value: unknown) => unknown,
): Transcript {
  const read = (line: string): SessionRecord[] => {
    try {
      const value = convert(JSON.parse(line))
      return isRecord(value) ? [value] : []
    } catch {
      return []
    }
  }
  const lines = existsSync(file) ? readFileSync(file, 'utf8').split('\n').filter(Boolean) : []
  const records = lines.flatMap(read)
  return {
    records,
    append(record): void {
      records.push(record)
      mkdirSync(path.dirname(file), { recursive: true })
      // For its owner alone. The line break comes first, so that a line that broke off spoils no other.
      appendFileSync(file, `\n${JSON.stringify(record)}`, { mode: 0o600 })
    },
  }
}
