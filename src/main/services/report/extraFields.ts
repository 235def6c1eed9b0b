export type ExtraFields = Record<string, string>

/** Keys that steer the report and never become fields. */
const META_KEYS = ['name', 'level', 'log_level', '_dedupe_key']
const MAX_EXT_BYTES = 2_048
const TRUNCATE_SUFFIX = '…[truncated]'
const TRUNCATED_FIELDS_KEY = '_truncated_fields'
const MIN_KEEP_CHARS = 32

export const withoutMeta = (payload: object, ...more: string[]) =>
  Object.fromEntries(
    Object.entries(payload).filter(([key]) => ![...META_KEYS, ...more].includes(key)),
  )

export const pruneEmpty = (fields: Record<string, unknown>): ExtraFields =>
  Object.fromEntries(
    Object.entries(fields)
      .filter(([, value]) => value !== undefined && value !== null && value !== '')
      .map(([key, value]) => [key, String(value)]),
  )

const sizeOf = (fields: ExtraFields) =>
  Object.entries(fields).reduce((sum, [key, value]) => sum + key.length + value.length, 0)

/** Cuts the longest fields first until all of them fit the budget. */
export function capExtSize(fields: ExtraFields): ExtraFields {
  if (sizeOf(fields) <= MAX_EXT_BYTES) return fields
  const capped = { ...fields }
  const cut: string[] = []
  const byLength = Object.keys(fields).sort((a, b) => fields[b]!.length - fields[a]!.length)
  for (const key of byLength) {
    const overflow = sizeOf(capped) - MAX_EXT_BYTES
    if (overflow <= 0) break
    const value = capped[key]!
    const room = value.length - (overflow + TRUNCATE_SUFFIX.length + key.length + 1)
    const keep = Math.max(MIN_KEEP_CHARS, room)
    if (keep >= value.length) continue
    capped[key] = value.slice(0, keep) + TRUNCATE_SUFFIX
    cut.push(key)
    capped[TRUNCATED_FIELDS_KEY] = cut.join(',')
  }
  return capped
}
