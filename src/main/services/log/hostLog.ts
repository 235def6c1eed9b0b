export type LogLevel = 'error' | 'warn' | 'info' | 'debug'
type SinkName = 'file' | 'console'

export interface LogCall {
  level: LogLevel
  data: unknown[]
  date: Date
}

/** May hand a call on, changed or not, or drop it for this sink by answering nothing. */
export type LogHook = (call: LogCall, sink: SinkName) => LogCall | undefined

export interface LogSink {
  threshold: LogLevel | 'off'
  write(call: LogCall): void
}

const RANK: Record<LogLevel | 'off', number> = { off: -1, error: 0, warn: 1, info: 2, debug: 3 }
const EARLY_CALLS_MAX = 200

let sinks: Record<SinkName, LogSink> | undefined
const hooks: LogHook[] = []

/** Calls from before the log was opened; they are written then. */
const earlyCalls: LogCall[] = []

function writeTo(name: SinkName, sink: LogSink, call: LogCall): void {
  if (RANK[call.level] > RANK[sink.threshold]) return
  let passed: LogCall | undefined = call
  for (const hook of hooks) {
    passed = hook(passed, name)
    if (!passed) return
  }
  sink.write(passed)
}

function log(call: LogCall): void {
  if (!sinks) {
    if (earlyCalls.length < EARLY_CALLS_MAX) earlyCalls.push(call)
    return
  }
  for (const name of ['file', 'console'] as const)
    try {
      writeTo(name, sinks[name], call)
    } catch {
      // A log line is never worth a failure.
    }
}

const logAt =
  (level: LogLevel) =>
  (...data: unknown[]) =>
    log({ level, data, date: new Date() })

/** The host's one log. Lines begin with a bracketed tag of their module. */
export const hostLog = {
  error: logAt('error'),
  warn: logAt('warn'),
  info: logAt('info'),
  debug: logAt('debug'),
}

/** Hooks run in the order in which they were added. */
export const addLogHook = (hook: LogHook) => void hooks.push(hook)

export function openHostLog(opened: Record<SinkName, LogSink>): void {
  sinks = opened
  earlyCalls.splice(0).forEach(log)
}

/** False when no line of the level would be kept anywhere, so that nobody need put it together. */
export const isLogged = (level: LogLevel): boolean =>
  !sinks || Object.values(sinks).some(({ threshold }) => RANK[level] <= RANK[threshold])

export function setLogThreshold(name: SinkName, threshold: LogSink['threshold']): void {
  if (sinks) sinks[name].threshold = threshold
}
