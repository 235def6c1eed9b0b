export type ApplyStatus = 'APPLIED' | 'APPLY_FAILED' | 'NOTHING_TO_APPLY' | 'UNKNOWN'

const STATUS_BY_NUMBER: Record<string, ApplyStatus | undefined> = {
  1: 'APPLIED',
  2: 'APPLY_FAILED',
  3: 'NOTHING_TO_APPLY',
}
/** The longer names first, since "APPLIED" may stand in any prefix. */
const STATUS_BY_NAME = ['NOTHING_TO_APPLY', 'APPLY_FAILED', 'APPLIED'] as const

/** The backend answers a number, its digits, or a name that may carry a prefix. */
export function normalizeApplyStatus(raw: unknown): ApplyStatus {
  const text = String(raw ?? '')
    .trim()
    .toUpperCase()
  const named = STATUS_BY_NAME.find((name) => text.includes(name))
  return STATUS_BY_NUMBER[text] ?? named ?? 'UNKNOWN'
}
