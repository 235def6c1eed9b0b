import type { ShellWindow } from '../../shell'
import { bringForward } from '../services/system/bringForward'

const RUNTIME_READY_WINDOW_TIMEOUT_MS = 300_000

export interface WindowStartupGate {
  /** Resolves once the window has been shown, or found destroyed. */
  ready: Promise<void>
  markRendererReady(): void
  focusWhenReady(): Promise<void>
}

/** Resolves as soon as the promise settles either way or the time has passed. */
function settleWithin(promise: Promise<unknown>, ms: number): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, ms)
    const settle = () => {
      clearTimeout(timer)
      resolve()
    }
    promise.then(settle, settle)
  })
}

/**
 * Shows the hidden window once its page is ready, the host can answer it, and the runtime's warm-up has
 * ended or takes too long.
 */
export function createWindowStartupGate(options: {
  window: ShellWindow
  servicesReady: Promise<unknown>
  runtimeReady: Promise<unknown>
  isMaximized?: boolean
  runtimeReadyTimeoutMs?: number
}): WindowStartupGate {
  const { window, servicesReady, runtimeReady, isMaximized } = options
  const timeout = options.runtimeReadyTimeoutMs ?? RUNTIME_READY_WINDOW_TIMEOUT_MS
  let markRendererReady = () => {}
  const rendererReady = new Promise<void>((resolve) => (markRendererReady = resolve))

  const runtimeSettled = settleWithin(runtimeReady, timeout)
  const ready = Promise.all([rendererReady, servicesReady, runtimeSettled]).then(() => {
    if (window.isDestroyed()) return
    if (isMaximized) window.maximize()
    window.show()
  })

  return {
    ready,
    markRendererReady: () => markRendererReady(),
    async focusWhenReady() {
      await ready
      bringForward(window)
    },
  }
}
