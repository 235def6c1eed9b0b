/** "2024/3/7", in local time; empty for what is no date. */
export function formatDay(time: string): string {
  const date = new Date(time)
  if (!time || Number.isNaN(date.getTime())) return ''
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('/')
}
