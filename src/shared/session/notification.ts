import type { ModelTrouble } from '../errors/modelTrouble'
import type { ContentBlock } from './contentBlock'

/** Kinds that agents send as they are. */
export type StandardUpdateKind =
  | 'user_message_chunk'
  | 'agent_message_chunk'
  | 'agent_thought_chunk'
  | 'tool_call'
  | 'tool_call_update'
  | 'plan'
  | 'available_commands_update'
  | 'usage_update'
  | 'session_info_update'

/** The host hears nothing more of an answer that runs, or may have missed a part of it. */
export const AGENT_LOST = '__spindrel_agent_lost'

/** Kinds of the product's own. */
export type ProductUpdateKind =
  | '_spindrel-ext/question'
  | '_spindrel-ext/artifact'
  | '_spindrel-ext/approval'
  | '_spindrel-ext/plan_review'
  | '_spindrel-ext/interaction_cancelled'
  | '__spindrel_session_end_turn'
  | '__spindrel_history_reset'
  | typeof AGENT_LOST

export type UpdateKind = StandardUpdateKind | ProductUpdateKind

/** The product's metadata, under the key `spindrel-ext` of `_meta`. */
export interface NotificationMeta {
  /** "history" belongs to a replay, "realtime" was made by the host, absent is live. */
  mode?: 'history' | 'realtime'
  synthetic?: boolean
  /** Identity of the record in the session's history. */
  offset?: number | string
  messageId?: string | number
  /** The prompt request that produced the record. */
  requestId?: string
  lfConvReqId?: string
  toolName?: string
  parentToolUseId?: string
  status?: string
  message?: string
  /** What the failure of a model means. */
  trouble?: ModelTrouble
  [field: string]: unknown
}

export interface SessionUpdate {
  sessionUpdate: UpdateKind | (string & {})
  content?: ContentBlock | ContentBlock[] | string | unknown
  [field: string]: unknown
}

/** One thing that an agent did, the same for cloud and local sessions. */
export interface SessionNotification {
  sessionId?: string
  update: SessionUpdate
  _meta?: { 'spindrel-ext'?: NotificationMeta; [field: string]: unknown }
}

export const notificationMeta = (notification: SessionNotification): NotificationMeta =>
  notification._meta?.['spindrel-ext'] ??
  (notification as { meta?: SessionNotification['_meta'] }).meta?.['spindrel-ext'] ??
  {}

export const isHistory = (notification: SessionNotification) =>
  notificationMeta(notification).mode === 'history'
