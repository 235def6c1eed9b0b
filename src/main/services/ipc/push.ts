import { PUSH_EVENT_CHANNEL } from '../../../shared/push'
import type { PushEventName, PushPayloads } from '../../../shared/push'
import { getShell } from '../../../shell'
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

/** For what every page must hear, whichever window is in front. */
export function sendToAllWindows<E extends PushEventName>(
  event: E,
  payload: PushPayloads[E],
): void {
  for (const window of getShell().windows.all()) sendPushEvent(window, event, payload)
}
