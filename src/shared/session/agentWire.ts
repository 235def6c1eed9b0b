import type { ContentBlock } from './contentBlock'
import type { SessionNotification } from './notification'
import type { QuestionAnswers } from './question'

/** JSON-RPC 2.0, one message for each POST to the agent and for each event of its stream. */
export interface AgentMessage {
  jsonrpc: '2.0'
  id?: string | number
  method?: string
  params?: unknown
  result?: unknown
  error?: { code: number; message: string; data?: unknown }
}

/** Head of the event stream and of every POST: names the stream that answers go to. */
export const CONNECTION_ID_HEADER = 'Acp-Connection-Id'

export const AGENT_METHODS = {
  initialize: 'initialize',
  newSession: 'session/new',
  loadSession: 'session/load',
  /** Its result comes over the event stream once the turn has ended. */
  prompt: 'session/prompt',
  /** Notification: stop the running turn. */
  cancel: 'session/cancel',
  setModel: 'session/set_model',
  /** Merges fields into the session's settings. */
  updateSession: '_spindrel-ext/session_update',
  /** From the agent. */
  update: 'session/update',
  endTurn: 'session/endTurn',
  question: '_spindrel-ext/question',
  artifact: '_spindrel-ext/artifact',
} as const

export const SESSION_NOT_BOUND_CODE = -32603
export const SANDBOX_INIT_FAILED_CODE = -32006

export interface AvailableModel {
  id: string
  name: string
  supportsImages?: boolean
  supportsReasoning?: boolean
  maxAllowedSize?: number
}

/** Answer to a new or loaded session. */
export interface SessionOpened {
  sessionId: string
  /** The agent of a loaded session still works on an earlier prompt. */
  isAnswering?: boolean
  models?: {
    currentModelId?: string
    _meta?: { 'spindrel-ext'?: { availableModels?: AvailableModel[]; currentModelId?: string } }
  }
}

export interface PromptParams {
  sessionId: string
  prompt: ContentBlock[]
  _meta?: Record<string, unknown>
}

export interface EndTurnParams {
  sessionId: string
  stopReason?: string
  _meta?: SessionNotification['_meta']
}

export interface ArtifactParams {
  sessionId?: string
  artifact: { uri: string; name: string; [field: string]: unknown }
  event: string
}

/** What the host answers to a question. */
export type QuestionOutcome =
  | { outcome: 'submitted'; data: { answers: QuestionAnswers } }
  | { outcome: 'dismissed'; data: Record<string, never> }
