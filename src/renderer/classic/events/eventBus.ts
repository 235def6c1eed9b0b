/**
 * Lets parts of a page call each other by event name. Handlers run at once, in the order of their
 * registration, and an event without any is ignored.
 */
export type PageEventHandler = (data?: any) => void

export function createEventBus() {
  const handlers = new Map<string, PageEventHandler[]>()
  return {
    on(event: string, handler: PageEventHandler): void {
      const list = handlers.get(event)
      // Duplicates are kept: a handler added twice is called twice, and one `off` removes both.
      if (list) list.push(handler)
      else handlers.set(event, [handler])
    },
    /** Makes a new list, so that a running `emit` still reaches everybody it started with. */
    off(event: string, handler: PageEventHandler): void {
      const list = handlers.get(event)
      if (list)
        handlers.set(
          event,
          list.filter((one) => one !== handler),
        )
    },
    emit(event: string, data?: unknown): void {
      const list = handlers.get(event) ?? []
      // `on` adds to this same list, so the count is fixed beforehand; otherwise a handler added
      // while the event runs would be called in the same round.
      const count = list.length
      for (let index = 0; index < count; index++)
        try {
          list[index]!(data)
        } catch (error) {
          console.error(`[EventBus] ${event} handler error:`, error)
        }
    },
  }
}

export type PageEventBus = ReturnType<typeof createEventBus>
