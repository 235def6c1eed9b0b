/**
 * Keeps listeners by event, calls them in the order they were added and collects their results.
 * Adding one builds a new array, so a listener added during an `emit` is first called by the next.
 */
type Listener = (...args: never[]) => unknown

/** Listeners by event; `emit` answers what they returned. */
export function createEmitter<Events extends { [K in keyof Events]: Listener }>() {
  const listeners = new Map<keyof Events, Listener[]>()
  return {
    on<K extends keyof Events>(event: K, listener: Events[K]): void {
      listeners.set(event, [...(listeners.get(event) ?? []), listener])
    },
    emit<K extends keyof Events>(
      event: K,
      ...args: Parameters<Events[K]>
    ): Array<ReturnType<Events[K]>> {
      const called = listeners.get(event) ?? []
      return called.map((listener) => listener(...args) as ReturnType<Events[K]>)
    },
  }
}
