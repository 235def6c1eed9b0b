export type LogLevel = 'error' | 'warn' | 'info' | 'debug'
export type SinkName = 'file' | 'console'

export interface LogCall {
  level: LogLevel
  data: unknown[]
  date: Date
}

/** May hand a call on, changed or not, or drop it for this sink by answering nothing. */
export type LogHook = (call: LogCall, sink: SinkName) => LogCall | undefined

interface Sink {
  threshold: LogLevel | 'off'
  write(call: LogCall): void
}

const RANK: Record<LogLevel | 'off', number> = { off: -1, error: 0, warn: 1, info: 2, debug: 3 }

const sinks: Record<SinkName, Sink> = {
  file: { threshold: 'off', write: () => {} },
  console: {
    threshold: 'off',
    write: ({ level, data }) => plainConsole[level](...data),
  },
}

/** Taken before start-up redirects the console, so that no line comes back to the log. */
const plainConsole = {
  error: console.error.bind(console),
  warn: console.warn.bind(console),
  info: console.info.bind(console),
  debug: console.debug.bind(console),
}

const hooks: LogHook[] = []

function log(level: LogLevel, data: unknown[]): void {
  for (const name of ['file', 'console'] as const) {
    const sink = sinks[name]
    if (RANK[level] > RANK[sink.threshold]) continue
    let call: LogCall | undefined = { level, data, date: new Date() }
    for (const hook of hooks) {
      call = hook(call, name)
      if (!call) break
    }
    if (call) sink.write(call)
  }
}

/** The host's one log. Lines begin with a bracketed tag of their module. */
export const hostLog = {
  error: (...data: unknown[]) => log('error', data),
  warn: (...data: unknown[]) => log('warn', data),
  info: (...data: unknown[]) => log('info', data),
  debug: (...data: unknown[]) => log('debug', data),
}

/** Hooks run in the order in which they were added. */
export const addLogHook = (hook: LogHook) => void hooks.push(hook)

export function setSink(name: SinkName, changes: Partial<Sink>): void {
  Object.assign(sinks[name], changes)
}
