/*
 * Holds one log reporter and feeds it from two sides: a log hook that copies lines bound for the
 * file, and direct client events. Until it is started with an endpoint and a topic id, direct
 * events, flushing and stopping do nothing.
 */
import { addLogHook } from '../log/hostLog'
import type { LogHook } from '../log/hostLog'
import { toLogText } from '../log/lineFormat'
import { createLogReporter } from './logReporter'
import type { LogReporter, LogReportItem, ReporterOptions } from './logReporter'

const CLIENT_TYPE = 'crv-desktop'

let reporter: LogReporter | undefined

/** Every line that the file log keeps is reported once, apart from what reporting itself logs. */
function createReportHook(target: LogReporter): LogHook {
  let isReporting = false
  return (call, sink) => {
    // A line logged while enqueue runs comes back through this hook; the flag lets it pass
    // unreported and so prevents endless recursion.
    if (sink !== 'file' || call.level === 'debug' || isReporting) return call
    isReporting = true
    try {
      const [first] = call.data
      // A leading '[sandboxRecreate] ...' gives the module 'sandboxRecreate'; a tag with a space
      // in it doesn't match and gives 'main'. The tag also stays in the message.
      const tag = typeof first === 'string' ? /^\[([^\s\]]+)\]/.exec(first)?.[1] : undefined
      const message = call.data.map(toLogText).join(' ')
      const { level, date } = call
      target.enqueue({ ts: date.getTime(), level, module: tag ?? 'main', message })
    } catch {
      // The line itself is still written.
    } finally {
      isReporting = false
    }
    return call
  }
}

export function initYarrinReporter(
  options: Omit<ReporterOptions, 'clientType'> & { clientType?: string },
): void {
  // The first complete call wins, so the hook is added once and no line is reported twice.
  if (reporter || !options.endpoint || !options.topicId) return
  reporter = createLogReporter({ clientType: CLIENT_TYPE, ...options })
  addLogHook(createReportHook(reporter))
}

/** Nothing happens while reporting is off. */
export function reportClientEvent(item: Omit<LogReportItem, 'ts'> & { ts?: number }): void {
  // The item is spread last, so a caller's own ts replaces the current time.
  reporter?.enqueue({ ts: Date.now(), ...item })
}

export const flushNow = async () => reporter?.flushNow()

export const shutdownYarrinReporter = () => reporter?.stop()
