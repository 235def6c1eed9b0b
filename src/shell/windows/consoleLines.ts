import type Protocol from 'devtools-protocol'
import type { Session } from '../browser/connection'
import type { ConsoleLine } from '../types'

const LEVELS: Record<string, ConsoleLine['level']> = {
  error: 'error',
  assert: 'error',
  warning: 'warning',
  verbose: 'debug',
  debug: 'debug',
}

const textOf = (value: Protocol.Runtime.RemoteObject) =>
  value.value === undefined ? (value.description ?? value.type) : String(value.value)

/** Console lines, uncaught errors and the browser's own remarks about a page. */
export function watchConsole(session: Session, report: (line: ConsoleLine) => void): void {
  session.on('Runtime.consoleAPICalled', ({ type, args, stackTrace }) => {
    const frame = stackTrace?.callFrames[0]
    report({
      level: LEVELS[type] ?? 'info',
      message: args.map(textOf).join(' '),
      source: frame?.url ?? '',
      line: frame?.lineNumber ?? 0,
    })
  })
  session.on('Runtime.exceptionThrown', ({ exceptionDetails: details }) => {
    report({
      level: 'error',
      message: details.exception?.description ?? details.text,
      source: details.url ?? '',
      line: details.lineNumber,
    })
  })
  session.on('Log.entryAdded', ({ entry }) => {
    const { level, text, url = '', lineNumber = 0 } = entry
    report({ level: LEVELS[level] ?? 'info', message: text, source: url, line: lineNumber })
  })
}
