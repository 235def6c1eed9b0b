import type { ModelCalls } from './modelCalls'

/** A user's message as the runtime takes it; a receipt stands for bytes that were uploaded before. */
export type ZuvContentBlock =
  | { type: 'text'; text: string }
  | { type: 'image'; mediaType: string; data: string; name: string }
  | { type: 'file'; receiptId: string }

export interface ModelSelection {
  provider: string
  model: string
}

export interface ZuvSessionRow {
  id: string
  title: string
  cwd: string
  updatedAt: number
  /** Nothing has been said in it. */
  blank: boolean
  running: boolean
  /** Set for the session of a sub-agent. */
  parentSessionId?: string
  origin?: 'subagent'
}

/** Named by `model` or `id`, and shown by `label` or `name`. */
export interface CatalogModel {
  model?: string
  id?: string
  label?: string
  name?: string
}

/** What the runtime is asked by POST, each method with its arguments and its value. */
export interface ZuvCalls extends ModelCalls {
  'session/create': {
    args: { request: { cwd: string; agentPreset?: string } }
    value: { sessionId: string } | string
  }
  'session/prompt': {
    args: {
      request: {
        requestId: string
        sessionId: string
        mode: 'queue'
        content: ZuvContentBlock[]
      }
    }
    /** Comes at once; the turn is heard by following the session. */
    value: { accepted: true }
  }
  'session/cancel': { args: { request: { sessionId: string } }; value: null }
  'session/selectModel': { args: { request: { sessionId: string } & ModelSelection }; value: null }
  'session/list': {
    args: { _request: { cursor?: string } }
    value: { sessions: ZuvSessionRow[]; nextCursor?: string }
  }
  'session/attachment': {
    args: { request: { sessionId: string; attachmentId: string } }
    value: { attachment: { mediaType: string; name: string }; data: string }
  }
  'session/modelCatalog': {
    args: object
    value: {
      groups: Array<{ provider: string; models?: CatalogModel[] }>
      default?: ModelSelection
    }
  }
  '$events/result': {
    args: { clientId: string; eventId: string; outcome: InteractionOutcome }
    value: null
  }
}

/** What the user decided, or why there is no decision. */
export type InteractionOutcome =
  | { kind: 'result'; value: unknown }
  | { kind: 'rejected'; error: { code: string; message: string } }

export interface RpcRequest {
  type: 'client-request'
  rpcId: string
  method: string
  payload: { args: object }
}

export type RpcResult =
  { ok: true; value?: unknown } | { ok: false; error: { code: string; message: string } }

export interface RpcAnswer {
  rpcId: string
  result: RpcResult
}

/** The answer to bytes that were posted to `/api/session/uploadFileBinary`. */
export type UploadResult =
  | { ok: true; value: { receiptId: string } }
  | { ok: false; error: { code: string; message: string } }
