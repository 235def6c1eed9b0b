import { observeLongTasks } from './longTasks'
import type { PerfFlag } from './perfFlag'
import { watchScrolling } from './watchScrolling'

/** Finds what holds up the page; while it is off it costs nothing. */
export function createPerfDebug({ isOn, isVerbose }: PerfFlag) {
  const watched = new WeakSet<Element>()
  if (isOn) {
    observeLongTasks()
    console.log('[PerfDebug] enabled. verbose=', isVerbose)
  }
  return {
    isEnabled: () => isOn,
    measure<T>(tag: string, meta: unknown, run: () => T, thresholdMs = 1): T {
      if (!isOn) return run()
      const started = performance.now()
      try {
        return run()
      } finally {
        const duration = performance.now() - started
        if (isVerbose || duration >= thresholdMs)
          console.log(`[${tag}] ${duration.toFixed(1)}ms`, meta)
      }
    },
    watchScrollContainer(element: Element, label: string): void {
      if (!isOn || watched.has(element)) return
      watched.add(element)
      watchScrolling(element, label)
    },
  }
}
