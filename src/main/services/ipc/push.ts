import { PUSH_EVENT_CHANNEL } from '../../../shared/push'
import type { PushEventName, PushPayloads } from '../../../shared/push'
import type { ShellWindow } from '../../../shell'

/** Nothing is kept for a window that comes later. */
export function sendPushEvent<E extends PushEventName>(
  window: ShellWindow | undefined,
  event: E,
  payload: PushPayloads[E],
): void {
  if (!window || window.isDestroyed() || window.page.isDestroyed()) return
  window.page.send(PUSH_EVENT_CHANNEL, { event, payload })
}
