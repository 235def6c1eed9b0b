import { isHistory, notificationMeta } from '../../../shared/session'
import type { NotificationMeta, SessionNotification, SessionUpdate } from '../../../shared/session'
import { textOf } from './wire'

/** One notification as the store reads it. */
export interface Frame {
  kind: string
  update: SessionUpdate
  meta: NotificationMeta
  sessionId: string
  /** A number of its own, if the sender counts. */
  number?: unknown
  /** Belongs to a replay. */
  isHistory: boolean
  /** The prompt request that produced it. */
  requestId?: string
  /** The sub-agent's tool call under which it was made; null at top level. */
  scope: string | null
}

export function readFrame(notification: SessionNotification): Frame | undefined {
  const { update, sessionId = '' } = notification
  if (!update) return undefined
  const meta = notificationMeta(notification)
  return {
    kind: update.sessionUpdate,
    update,
    meta,
    sessionId,
    number: notification._meta?.notificationId || notification._meta?.seq,
    isHistory: isHistory(notification),
    requestId: textOf(meta.requestId, meta.lfConvReqId),
    scope: textOf(meta.parentToolUseId) ?? null,
  }
}
