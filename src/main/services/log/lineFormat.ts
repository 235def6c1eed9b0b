/*
 * Turns a log call into one line of JSON. The arguments become text one by one and are joined by
 * spaces, and the owner and process id are added.
 */
import type { LogCall } from './hostLog'

/** Whose log it is. */
export interface LogOwner {
  deviceId: string
  userId: string
}

const toJson = (value: object): string => {
  try {
    // JSON.stringify answers undefined when an object's toJSON does, hence the second choice.
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value)
  }
}

export function toLogText(value: unknown): string {
  // Errors go first because their message and stack are not enumerable, so JSON would give '{}'.
  if (value instanceof Error) return value.stack || value.message
  return typeof value === 'object' && value !== null ? toJson(value) : String(value)
}

const pad = (value: number, length = 2) => String(value).padStart(length, '0')

/** Local time with milliseconds and the offset from UTC. */
export function formatTimestamp(date: Date): string {
  // The platform counts minutes from local time to UTC, so Shanghai gives -480 and is turned to
  // 480 here.
  const offset = -date.getTimezoneOffset()
  const distance = Math.abs(offset)
  const day = [date.getFullYear(), pad(date.getMonth() + 1), pad(date.getDate())].join('-')
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map((n) => pad(n)).join(':')
  // Dividing the distance keeps the rounding right west of UTC: 210 gives 03:30, while flooring
  // -3.5 would give -4.
  const zone = `${offset < 0 ? '-' : '+'}${pad(Math.floor(distance / 60))}:${pad(distance % 60)}`
  return `${day}T${time}.${pad(date.getMilliseconds(), 3)}${zone}`
}

export const formatLogLine = ({ level, data, date }: LogCall, owner: LogOwner): string =>
  JSON.stringify({
    timestamp: formatTimestamp(date),
    level,
    message: data.map(toLogText).join(' '),
    deviceId: owner.deviceId,
    userId: owner.userId,
    pid: process.pid,
  })
