/*
 * Listens on the window for script errors, elements that fail to load and unhandled rejections,
 * and reports each under its own category. Script errors and rejections pass through one throttle,
 * benign layout notices are reported once per installation, and failed resources are reported
 * without a limit.
 */
import { messageOf } from '../../shared/messageOf'
import { reportError } from './bizTracker'
import { classifyWindowError } from './classifyWindowError'
import { normalizeErrorKey } from './normalizeErrorKey'
import { createReportThrottle } from './reportThrottle'

const WATCHED_TAGS = new Set(['IMG', 'SCRIPT', 'LINK'])

function reportResource(element: Element): void {
  const tag = element.tagName.toLowerCase()
  // Images and scripts carry src, links carry href; the cast lets one line read both.
  const { src, href } = element as HTMLImageElement & HTMLLinkElement
  const url = src || href || ''
  reportError({
    category: 'resource_load_error',
    message: `资源加载失败: ${tag} ${url}`,
    resource_tag: tag,
    resource_url: url,
    log_level: 'warn',
  })
}

export function installGlobalErrorReporting(): void {
  const allowReport = createReportThrottle()
  let isBenignReported = false

  function reportBenign(message: string, source: string): void {
    if (isBenignReported) return
    isBenignReported = true
    reportError({ category: 'benign_window_error', message, source, log_level: 'info' })
  }

  function onError(event: ErrorEvent): void {
    const { target } = event
    // A script error has the window as its target, which is no Element, and goes on below.
    if (target instanceof Element && WATCHED_TAGS.has(target.tagName)) return reportResource(target)
    const message = event.message || '未知运行时错误'
    const { filename: source, lineno: line, colno: col } = event
    if (classifyWindowError(message) === 'benign') return reportBenign(message, source)
    // The prefix counts an error and a rejection with the same text separately. The normalized key
    // lets messages that differ only in ids or long numbers share one allowance.
    if (!allowReport(`window_error|${normalizeErrorKey(message)}`)) return
    // There is no error object when null was thrown, for example.
    const { stack } = event.error ?? {}
    reportError({ category: 'window_error', message, stack, source, line, col })
  }

  function onRejection({ reason }: PromiseRejectionEvent): void {
    const message = messageOf(reason)
    if (!allowReport(`unhandled_rejection|${normalizeErrorKey(message)}`)) return
    const stack = reason instanceof Error ? reason.stack : undefined
    reportError({ category: 'unhandled_rejection', message, stack })
  }

  // Elements that fail to load say so only to themselves, which capturing hears too.
  window.addEventListener('error', onError, true)
  window.addEventListener('unhandledrejection', onRejection)
}
