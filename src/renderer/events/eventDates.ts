/**
 * Turns seconds since the epoch into local calendar days. Zero, negative and non-finite values
 * give an empty text, which the range drops before joining, so an unknown start leaves
 * "2024.03.07" without a hyphen.
 */
function formatDay(seconds: number): string {
  if (!Number.isFinite(seconds) || seconds <= 0) return ''
  const date = new Date(seconds * 1000)
  const parts = [date.getFullYear(), date.getMonth() + 1, date.getDate()]
  return parts.map((part) => String(part).padStart(2, '0')).join('.')
}

/** As far as both are known. */
export const formatEventDateRange = (startAt: number, endAt: number): string =>
  [startAt, endAt].map(formatDay).filter(Boolean).join('-')
