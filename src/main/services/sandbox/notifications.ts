import type { SessionNotification } from '../../../shared/session'
import { sendPushEvent } from '../ipc/push'
import { getMainWindow } from './serviceConfig'

/** Every notification goes to the page as it came, and in the order in which it came. */
export const forwardNotification = (notification: SessionNotification) =>
  sendPushEvent(getMainWindow(), 'sandbox:notification', notification)

export const forwardWarning = (message: string) =>
  sendPushEvent(getMainWindow(), 'sandbox:warning', { message })
