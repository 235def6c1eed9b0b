/*
 * Carries messages between a page and the windows that frame it or lie within it. Outgoing ones
 * are stamped as a guest's and go to the parent; incoming ones reach a handler only if their
 * shape, their declared source and the window that really sent them agree.
 */
import { SOURCE_GUEST, SOURCE_HOST } from '../../../shared/courseBridge'
import type { BridgeMessage, BridgeSource, GuestActionName } from '../../../shared/courseBridge'
import { isRecord } from '../../../shared/isRecord'

const isValidBridgeMessage = (event: MessageEvent<unknown>): event is MessageEvent<BridgeMessage> =>
  isRecord(event.data) &&
  typeof event.data.action === 'string' &&
  (event.data.source === SOURCE_HOST || event.data.source === SOURCE_GUEST)

/** Tells whoever shows this page in a frame. */
export function postToParent(action: GuestActionName, payload?: unknown): void {
  if (!window.parent || window.parent === window) {
    console.warn('[LearningBridge] postToParent: 不在 iframe 中，消息未发送', action)
    return
  }
  const message: BridgeMessage = { source: SOURCE_GUEST, action, payload, ts: Date.now() }
  window.parent.postMessage(message, '*')
}

/** The host is the window around this one, a guest one of the windows within. */
function isPeer(sender: MessageEventSource | null, source: BridgeSource): boolean {
  // In an unframed page `window.parent` is the window itself, so without this check its own posts
  // would pass as the host's.
  if (!sender || sender === window) return false
  return source === SOURCE_HOST
    ? sender === window.parent
    : (sender as Partial<Window>).parent === window
}

/** Answers the function that ends the listening. */
export function onBridgeMessage(
  expectedSource: BridgeSource,
  handler: (action: BridgeMessage['action'], payload: unknown) => void,
): () => void {
  function listen(event: MessageEvent<unknown>): void {
    // The declared source is mere data that a sender can write at will, hence the second check
    // against the sending window.
    if (!isValidBridgeMessage(event) || event.data.source !== expectedSource) return
    if (isPeer(event.source, expectedSource)) handler(event.data.action, event.data.payload)
  }
  window.addEventListener('message', listen)
  // Removal needs the very function that was added, so each call has its own `listen` and ends
  // only its own listening.
  return () => window.removeEventListener('message', listen)
}
