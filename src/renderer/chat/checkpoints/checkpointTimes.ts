import type { CheckpointVersion } from '../../../shared/hostServices'

/** Times come as seconds, as milliseconds, or written out. */
function parseTime(text: string): number | undefined {
  if (/^\d{10}$/.test(text)) return Number(text) * 1000
  const time = /^\d{13}$/.test(text) ? Number(text) : Date.parse(text)
  return Number.isNaN(time) ? undefined : time
}

/** Newest first; those without a readable time come last. */
export function sortCheckpointVersions(versions: CheckpointVersion[]): CheckpointVersion[] {
  const timeOf = ({ createdAt }: CheckpointVersion) => parseTime(createdAt) ?? 0
  return versions.toSorted((one, other) => timeOf(other) - timeOf(one))
}

/** In the user's own time; what can't be read is shown as it is. */
export function formatCheckpointTime(text: string): string {
  const time = parseTime(text)
  if (time === undefined) return text
  const date = new Date(time)
  const parts = [date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes()]
  const [month, day, hours, minutes] = parts.map((part) => String(part).padStart(2, '0'))
  return `${date.getFullYear()}-${month}-${day} ${hours}:${minutes}`
}
