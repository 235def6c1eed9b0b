import type { SessionNotification } from './session'
import type { DownloadProgress } from './update'
import type { WindowExpandedState } from './windowState'

/** The one channel that carries push events to the page. */
export const PUSH_EVENT_CHANNEL = 'push:event'

/** What the host sends on channels of their own, beside the push events. */
export interface HostMessages {
  'sse:data': { requestId: string; data: string }
  'sse:end': { requestId: string }
  'sse:error': { requestId: string; error: string }
  'app:downloadProgress': DownloadProgress
  'app:silentDownloadProgress': DownloadProgress
  'skill:defaults-installed': undefined
}

/** Whether tasks can run on this machine; more fields while the runtime is being prepared. */
export interface ZuvRuntimeCapability {
  available: boolean
  reason: string
  platform: string
  arch: string
  target: string
  version: string
  recoverable?: boolean
  preparing?: boolean
  preparingMs?: number
}

/** Every push event that the host sends, with its payload. */
export interface PushPayloads {
  'sandbox:notification': SessionNotification
  'sandbox:warning': { message: string }
  'sandbox:models': { models: unknown[]; currentModelId: string }
  'sandbox:localModelsChanged': Record<string, never>
  'sandbox:runtimeCapability': ZuvRuntimeCapability
  'window:state': WindowExpandedState
  'auth:expired': { source: string }
  'auth:login': null
  /** Signed in, but nobody can say yet who it is; the host goes on asking. */
  'auth:userPending': null
  /** The stored sign-in or the user's record was changed in another way. */
  'auth:changed': null
}

export type PushEventName = keyof PushPayloads

export interface PushEvent<E extends PushEventName = PushEventName> {
  event: E
  payload: PushPayloads[E]
}
