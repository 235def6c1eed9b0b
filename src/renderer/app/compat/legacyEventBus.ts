type Handler = (payload?: any) => void

/** Names and bus for as long as the classic event bus hasn't loaded. */
export const legacyEvents = {
  AUTH_LOGIN: 'auth:login',
  AUTH_LOGOUT: 'auth:logout',
  USER_SWITCHED: 'user:switched',
  TASKS_CHANGED: 'tasks:changed',
  CHAT_LOAD: 'chat:load',
  PAGE_CHANGED: 'page:changed',
} as const

const handlers = new Map<string, Set<Handler>>()

export const legacyEventBus = {
  on(event: string, handler: Handler): void {
    if (!event || typeof handler !== 'function') return
    const known = handlers.get(event)
    if (known) known.add(handler)
    else handlers.set(event, new Set([handler]))
  },
  emit(event: string, payload?: unknown): void {
    for (const handler of handlers.get(event) ?? [])
      try {
        handler(payload)
      } catch (error) {
        console.warn('[LegacyCompat] EventBus handler error:', error)
      }
  },
}
