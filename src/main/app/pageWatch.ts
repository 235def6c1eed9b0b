import type { ConsoleLine, ShellPage } from '../../shell'
import { heartbeatSeq, toMegabytes } from '../services/log/heartbeat'
import { hostLog } from '../services/log/hostLog'
import { reportError } from '../services/report'

const LOAD_ABORTED = -3

function copyConsoleLine({ level, message, source, line }: ConsoleLine): void {
  if (level !== 'error' && level !== 'warning') return
  const text = `[renderer:console] ${message} (${source}:${line})`
  if (level === 'error') hostLog.error(text)
  else hostLog.warn(text)
}

/** Turns crashes, hangs and failed loads of the main page into log lines and reports. */
export function watchPage(page: ShellPage): void {
  page.on('gone', ({ reason, exitCode }) => {
    if (reason === 'clean-exit') return
    const where = `reason=${reason} exitCode=${exitCode} seq=${heartbeatSeq()}`
    hostLog.error(`[RenderGone] 渲染进程退出 ${where}`)
    reportError({
      category: 'render_process_gone',
      message: `渲染进程退出: ${reason}`,
      reason,
      exit_code: exitCode,
    })
  })
  page.on('unresponsive', () => {
    const { rss, heapUsed } = process.memoryUsage()
    const memory = `rss=${toMegabytes(rss)}MB heap=${toMegabytes(heapUsed)}MB`
    hostLog.error(`[Unresponsive] 渲染进程无响应 seq=${heartbeatSeq()} ${memory}`)
    reportError({ category: 'render_unresponsive', message: '渲染进程无响应' })
  })
  page.on('bridge-error', (path, { message = '', stack }) => {
    reportError({
      category: 'preload_error',
      message: `preload 加载失败: ${path} ${message}`,
      stack,
    })
  })
  page.on('load-failed', ({ code, description, url, isMainFrame }) => {
    if (!isMainFrame || code === LOAD_ABORTED) return
    const message = `页面加载失败(${code}): ${description}`
    reportError({ category: 'did_fail_load', message, error_code: code, url })
  })
  page.on('console', copyConsoleLine)
}
