import { readAuthStore } from '../auth/authStore'
import { getDeviceId } from '../config/deviceId'
import type { LogLevel } from './hostLog'

const toJson = (value: object): string => {
  try {
    return JSON.stringify(value) ?? String(value)
  } catch {
    return String(value)
  }
}

export function toLogText(value: unknown): string {
  if (value instanceof Error) return value.stack || value.message
  return typeof value === 'object' && value !== null ? toJson(value) : String(value)
}

/** Asked for every line, so that a sign-in shows from the next line on. */
function readUserId(): string {
  const user = readAuthStore().qf_userInfo as Record<string, unknown> | undefined
  return String(user?.UserId ?? user?.user_id ?? '')
}

const pad = (value: number, length = 2) => String(value).padStart(length, '0')

/** Local time with milliseconds and the offset from UTC. */
export function formatTimestamp(date: Date): string {
  const offset = -date.getTimezoneOffset()
  const distance = Math.abs(offset)
  const day = [date.getFullYear(), pad(date.getMonth() + 1), pad(date.getDate())].join('-')
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()].map((n) => pad(n)).join(':')
  const zone = `${offset < 0 ? '-' : '+'}${pad(Math.floor(distance / 60))}:${pad(distance % 60)}`
  return `${day}T${time}.${pad(date.getMilliseconds(), 3)}${zone}`
}

export const formatLogLine = (level: LogLevel, data: unknown[], date = new Date()): string =>
  JSON.stringify({
    timestamp: formatTimestamp(date),
    level,
    message: data.map(toLogText).join(' '),
    deviceId: getDeviceId(),
    userId: readUserId(),
    pid: process.pid,
  })
