import type { SessionNotification } from './session'
import type { WindowExpandedState } from './windowState'

/** The one channel that carries push events to the page. */
export const PUSH_EVENT_CHANNEL = 'push:event'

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
  /** The stored sign-in or the user's record was changed in another way. */
  'auth:changed': null
}

export type PushEventName = keyof PushPayloads

export interface PushEvent<E extends PushEventName = PushEventName> {
  event: E
  payload: PushPayloads[E]
}
