/*
 * Connects Vue's error and warning hooks and the router's error hook to the console and to error
 * reporting. Thrown values are first brought into one form, so a thrown string is reported like an
 * Error.
 */
import type { App } from 'vue'
import type { Router } from 'vue-router'
import { reportError } from './bizTracker'

function describe(thrown: unknown): { message: string; stack?: string } {
  const error = thrown instanceof Error ? thrown : new Error(String(thrown))
  // An Error without a message is named by its string form, such as "TypeError", because
  // reportError drops an empty message.
  return { message: error.message || String(thrown), stack: error.stack }
}

/** Reports what the framework catches; the console gets it too, and with it the log. */
export function installAppErrorHandlers(app: App, router: Router): void {
  app.config.errorHandler = (thrown, _instance, info) => {
    console.error('[Vue]', thrown)
    reportError({ category: 'vue_error', ...describe(thrown), component_info: info })
  }
  app.config.warnHandler = (message, _instance, trace) => {
    console.warn('[Vue]', message, trace)
    reportError({ category: 'vue_warning', message, stack: trace, log_level: 'warn' })
  }
  router.onError((thrown) => {
    console.error('[Router]', thrown)
    reportError({ category: 'router_error', ...describe(thrown) })
  })
}
