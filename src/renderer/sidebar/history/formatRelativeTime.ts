/**
 * Words a timestamp as an age in minutes, hours or days, and from a week on as month/day in local
 * time.
 */
type Translate = (key: string, values: { n: number }) => string

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR
const WEEK = 7 * DAY

const UNITS = [
  { until: HOUR, unit: MINUTE, key: 'common.time.minutesAgo' },
  { until: DAY, unit: HOUR, key: 'common.time.hoursAgo' },
  { until: WEEK, unit: DAY, key: 'common.time.daysAgo' },
]

export function formatRelativeTime(t: Translate, time?: number, now = Date.now()): string {
  // Zero counts as missing, too.
  if (!time) return ''
  const age = now - time
  // Also catches future times, whose age is negative.
  if (age < MINUTE) return t('common.time.justNow', { n: 0 })
  // Relies on ascending limits: 61 minutes miss the first and become 1 hour.
  const fitting = UNITS.find(({ until }) => age < until)
  if (fitting) return t(fitting.key, { n: Math.floor(age / fitting.unit) })
  const date = new Date(time)
  return `${date.getMonth() + 1}/${date.getDate()}`
}
