import type { BridgePort } from '../shared/bridgePort'
import { PUSH_EVENT_CHANNEL } from '../shared/push'
import type { PushEvent } from '../shared/push'

type Callback = (payload: unknown) => void

/** Fans the host's push events out by name. Listens from the first subscription on. */
export function createEvents(port: BridgePort) {
  const subscribers = new Map<string, Set<Callback>>()
  let isListening = false

  function listen(): void {
    if (isListening) return
    isListening = true
    port.on(PUSH_EVENT_CHANNEL, ({ event, payload }: PushEvent) => {
      // A copy: a callback may end its subscription and begin it anew.
      for (const callback of new Set(subscribers.get(event)))
        try {
          callback(payload)
        } catch (error) {
          console.error(`[push] ${event} handler error:`, error)
        }
    })
  }

  return {
    on(event: string, callback: Callback): void {
      subscribers.set(event, (subscribers.get(event) ?? new Set()).add(callback))
      listen()
    },
    off: (event: string, callback: Callback) => void subscribers.get(event)?.delete(callback),
  }
}
