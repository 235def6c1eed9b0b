import { APP_NAME } from '../../shared/constants'
import { describeStartFailure } from '../../shared/errors/startFailure'
import { messageOf } from '../../shared/messageOf'
import { getShell } from '../../shell'
import { heartbeatSeq } from '../services/log/heartbeat'
import { hostLog } from '../services/log/hostLog'
import { reportError } from '../services/report'

interface FailureKind {
  tag: string
  text: string
  category: string
}

const UNCAUGHT: FailureKind = {
  tag: 'UncaughtException',
  text: '主进程未捕获异常',
  category: 'uncaught_exception',
}
const UNHANDLED: FailureKind = {
  tag: 'UnhandledRejection',
  text: '未处理的 Promise 拒绝',
  category: 'unhandled_rejection',
}

/** The program goes on after a failure that nobody caught; it is logged and reported. */
function handleFailure({ tag, text, category }: FailureKind, failure: unknown): void {
  const message = messageOf(failure)
  // Header values with other characters than Latin ones; the request has failed already.
  if (message.includes('ByteString'))
    return hostLog.warn(`[${tag}] ByteString 校验错误（已降级处理）:`, message)
  const stack = failure instanceof Error ? failure.stack : undefined
  hostLog.error(`[${tag}] ${text}:`, stack || message)
  reportError({ category, message, stack })
}

/** Without a main window there is nothing to go on with: the user is told, and the program ends. */
export function giveUpStart(failure: Error): void {
  handleFailure(UNHANDLED, failure)
  const { app, dialogs } = getShell()
  dialogs.error(APP_NAME, describeStartFailure(failure))
  process.exitCode = 1
  app.quit()
}

export function installFailureHandlers(): void {
  process.on('uncaughtException', (error) => handleFailure(UNCAUGHT, error))
  process.on('unhandledRejection', (reason) => handleFailure(UNHANDLED, reason))
}

export function watchChildProcesses(): void {
  getShell().app.on('child-process-gone', ({ type, reason, exitCode }) => {
    if (reason === 'clean-exit') return
    const details = `type=${type} reason=${reason} exitCode=${exitCode} seq=${heartbeatSeq()}`
    hostLog.error(`[ChildProcessGone] ${details}`)
    reportError({
      category: 'child_process_gone',
      message: `${type} 进程退出: ${reason}`,
      reason,
      exit_code: exitCode,
      process_type: type,
    })
  })
}
