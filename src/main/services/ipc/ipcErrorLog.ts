import { errorCodeOf } from '../../../shared/ipcError'
import { messageOf } from '../../../shared/messageOf'
import { hostLog } from '../log/hostLog'

const DEFAULT_WINDOW_MS = 60_000
/** Failures that belong to normal operation. */
const EXPECTED_CODES = ['NOT_READY', 'NOT_FOUND', 'ABORTED']
/** The session service reports the failures of these itself. */
const STRUCTURED_REPORT_CHANNELS = ['sandbox:initSession', 'sandbox:rebuildSession']

interface IpcErrorLoggerDeps {
  warn(line: string): void
  error(line: string): void
  now?: () => number
  windowMs?: number
}

/** Logs the first failure of a channel and code at once, and then only counts for a while. */
export function createIpcErrorLogger(deps: IpcErrorLoggerDeps) {
  const {
    warn,
    error: logError,
    now = () => performance.now(),
    windowMs = DEFAULT_WINDOW_MS,
  } = deps
  const slots = new Map<string, { windowStart: number; suppressed: number }>()
  return (channel: string, failure: unknown): void => {
    const code = errorCodeOf(failure) ?? 'NONE'
    const key = `${channel}|${code}`
    const slot = slots.get(key)
    if (slot && now() - slot.windowStart < windowMs) {
      slot.suppressed++
      return
    }
    slots.set(key, { windowStart: now(), suppressed: 0 })
    const message = messageOf(failure)
    const suppressed = slot?.suppressed ? ` suppressed=${slot.suppressed}` : ''
    const line = `[ipc] ${channel} failed code=${code} msg=${message}${suppressed}`
    const isExpected = EXPECTED_CODES.includes(code) || STRUCTURED_REPORT_CHANNELS.includes(channel)
    if (isExpected) warn(line)
    else logError(line)
  }
}

export const logIpcError = createIpcErrorLogger({ warn: hostLog.warn, error: hostLog.error })
