import type { SessionEvent } from './events'

/** What the program sends on the runtime's one socket. */
export type ClientFrame =
  | { type: 'open'; streamId: string; endpoint: string; payload: { args: object } }
  | { type: 'cancel'; streamId: string }

export type ServerFrame =
  | { type: 'item'; streamId: string; value: unknown }
  | { type: 'error'; streamId: string; error: { code: string; message: string } }
  | { type: 'end'; streamId: string }

export interface FollowRequest {
  address: { kind: 'session'; sessionId: string }
  assistantStream?: boolean
}

/** A piece of what the agent is just writing. */
export interface AssistantFrame {
  type: 'start' | 'chunk' | 'end'
  /** One answer of the model; each of its texts ends as one "assistant/message". */
  attemptId: string
  /** Grows by one with every frame of the session. */
  revision: number
  chunk?: { type: 'text-delta' | 'reasoning-delta'; text: string }
  outcome?: { kind: 'committed' }
}

/**
 * A session's stream: the past first, then all that happens. An answer that is still being written ends
 * the past as an "assistant/attempt" with its text so far, and goes on in frames of the same `attemptId`.
 */
export type FollowItem =
  | {
      type: 'snapshot'
      records: Array<{ type: 'event'; event: SessionEvent }>
      projections: { values: { contextPressure?: ContextPressure } }
      assistantStream: { revision: number }
    }
  | { type: 'event'; event: SessionEvent }
  | { type: 'assistant-stream'; frame: AssistantFrame }

export interface ContextPressure {
  pressureTokens?: number
  /** Goes before the other. */
  projectedTokens?: number
  contextWindow: number
}

/** The stream of what is known about all sessions. */
export type ControlItem =
  | {
      type: 'baseline'
      value: {
        projections: Record<string, { values: { contextPressure?: ContextPressure } }>
      }
    }
  | { type: 'projection'; sessionId: string; key: 'contextPressure'; value: ContextPressure }

/** The stream of what the agents ask the user. */
export type InteractionItem =
  | { type: 'ready'; clientId: string }
  | { type: 'cancel'; eventId: string }
  | {
      type: 'waterfall'
      event: 'approval/request' | 'user-questions/request'
      eventId: string
      /** The session in which the user is asked; for a sub-agent that of its parent. */
      agentId: string
      request: ApprovalAsked | QuestionsAsked
    }

export interface ApprovalAsked {
  callId: string
  toolName: string
  reason: string
  /** For the user; runtimes may know one language of it, or none. */
  displayReason?: string | { zh?: string; en?: string }
}

export interface QuestionsAsked {
  callId: string
  questions: AskedQuestion[]
}

export interface AskedQuestion {
  id: string
  question: string
  header?: string
  /** The plan, when a plan is to be approved. */
  detail?: string
  multiSelect?: boolean
  options?: Array<{
    label: string
    description?: string
    approve?: boolean
    /** Says the same as `approve`. */
    intent?: string | { kind?: string }
  }>
}
