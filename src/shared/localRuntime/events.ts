import type { ModelNotice, ModelTrouble } from '../errors/modelTrouble'

/** What was attached to a message; its bytes are read by this id. */
export interface StoredAttachment {
  attachmentId: string
  mediaType: string
  name: string
  bytes: number
}

interface InTurn {
  /** Counts the session's turns from 0. */
  turn: number
}

interface InAttempt extends InTurn {
  /** Counts the turn's answers of the model from 0. */
  step: number
  /** Not every runtime names it. */
  attemptId?: string
}

type WrittenContent = Array<{ type: 'text' | 'reasoning'; text: string }>

type Failure =
  | string
  | {
      message?: string
      code?: string | number
      status?: string | number
      /** Not every runtime knows it. */
      trouble?: ModelTrouble
    }

/** The lasting events of a session by their type, each with its data. */
export interface SessionEventData {
  'user/message': InTurn & {
    source: { kind: 'user' }
    content: Array<
      { type: 'text'; text: string } | { type: 'image' | 'file'; attachment: StoredAttachment }
    >
  }
  'assistant/message': InAttempt & {
    message?: { content: WrittenContent }
    content?: WrittenContent
  }
  /** Only in a past: an answer that is still being written. */
  'assistant/attempt': InAttempt & {
    stream: Array<{ chunk: { type: 'text-delta' | 'reasoning-delta'; text: string } }>
  }
  /** The arguments are JSON. */
  'tool/call': InTurn & { callId: string; name: string; arguments: string }
  'tool/result': InTurn & {
    callId: string
    message: {
      toolCallId: string
      content: Array<{ type: 'text'; text: string }>
      isError: boolean
    }
    meta?: { path?: string; diffs?: Array<{ path?: string }> }
  }
  /** The model is asked again after a failure that passes; no past tells of it. */
  'llm/retry': InTurn & { message: string; delayMs: number }
  /** The model is asked without something of the user's. */
  'llm/notice': InTurn & { notice: ModelNotice }
  'turn/end': InTurn & { reason: { kind: string; failure?: Failure; error?: Failure } }
}

export type SessionEventType = keyof SessionEventData

/** An event of one type, or of any. */
export type SessionEvent<Type extends SessionEventType = SessionEventType> = {
  [Each in Type]: {
    type: Each
    /** Grows with every event of the session, not always by one. */
    seq: number
    time: number
    data: SessionEventData[Each]
  }
}[Type]
