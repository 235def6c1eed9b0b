import type { ToolCallBlockRecord } from '../chatTurn'

type Fields = Record<string, unknown>

export const asRecord = (value: unknown): Fields | undefined =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Fields)
    : undefined

/** The first of some fields that holds anything, if that is text. */
export function firstText(fields: Fields | undefined, names: string[]): string | undefined {
  const value = names.map((name) => fields?.[name]).find(Boolean)
  return typeof value === 'string' ? value : undefined
}

/** What a tool answered; some wrap it into a `result`. */
export function outputOf({ rawOutput }: ToolCallBlockRecord): Fields | undefined {
  const output = asRecord(rawOutput)
  return asRecord(output?.result) ?? output
}
