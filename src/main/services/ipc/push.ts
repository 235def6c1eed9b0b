import { PUSH_EVENT_CHANNEL } from '../../../shared/push'
import type { HostMessages, PushEventName, PushPayloads } from '../../../shared/push'
import { getShell } from '../../../shell'
import type { ShellWindow } from '../../../shell'

const isThere = (window: ShellWindow | undefined): window is ShellWindow =>
  window !== undefined && !window.isDestroyed() && !window.page.isDestroyed()

/** Nothing is kept for a window that comes later. */
export function sendPushEvent<E extends PushEventName>(
  window: ShellWindow | undefined,
  event: E,
  payload: PushPayloads[E],
): void {
  if (isThere(window)) window.page.send(PUSH_EVENT_CHANNEL, { event, payload })
}

export function sendToWindow<C extends keyof HostMessages>(
  window: ShellWindow | undefined,
  channel: C,
  message: HostMessages[C],
): void {
  if (isThere(window)) window.page.send(channel, message)
}

/** For what every page must hear, whichever window is in front. */
export function sendToAllWindows<E extends PushEventName>(
  event: E,
  payload: PushPayloads[E],
): void {
  for (const window of getShell().windows.all()) sendPushEvent(window, event, payload)
}
