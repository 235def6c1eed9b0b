/**
 * Binds a handler to the global event bus once that exists, by polling every 100 ms for at most 50
 * attempts. The map of timers is shared by both functions, so a wait can be called off before it
 * has led to a binding.
 */
const EVENT_BIND_RETRY_INTERVAL = 100
const EVENT_BIND_RETRY_MAX = 50

type Handler = (payload?: any) => void
type Timer = ReturnType<typeof setInterval>

/**
 * Sorted by handler, then by event, since one handler may wait for several events. The entry goes
 * when its last timer does.
 */
const pendingEventBindTimers = new WeakMap<Handler, Map<string, Timer>>()

export function clearPendingEventBind(event: string, handler: Handler): void {
  const timers = pendingEventBindTimers.get(handler)
  clearInterval(timers?.get(event))
  timers?.delete(event)
  if (timers?.size === 0) pendingEventBindTimers.delete(handler)
}

/** For whoever listens before any event bus is there; gives up after five seconds. */
export function scheduleEventBindWhenReady(event: string, handler: Handler): void {
  const timers = pendingEventBindTimers.get(handler) ?? new Map<string, Timer>()
  // The same pair is waited for once, so registering twice in the meantime binds once.
  if (timers.has(event)) return
  let attempts = 0
  const timer = setInterval(() => {
    attempts++
    const bus = window.EventBus
    // The 50th attempt passes even without a bus: the timer is cleared and the optional call below
    // binds nothing.
    if (!bus?.on && attempts < EVENT_BIND_RETRY_MAX) return
    clearPendingEventBind(event, handler)
    bus?.on?.(event, handler)
  }, EVENT_BIND_RETRY_INTERVAL)
  pendingEventBindTimers.set(handler, timers.set(event, timer))
}
