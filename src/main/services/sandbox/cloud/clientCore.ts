import type { SessionConnectionState } from '../../../../shared/hostServices'
import type { SessionNotification } from '../../../../shared/session'
import { hostLog } from '../../log/hostLog'
import type { ConnectInfo } from '../sessionClient'
import type { AgentSession } from './agentClient'
import type { HttpFailure } from './timedRequest'

export interface ClientCallbacks {
  onConnectionStateChange?(state: SessionConnectionState): void
  onSessionExpiredChange?(isExpired: boolean): void
  onPromptingChange?(isPrompting: boolean): void
}

type ConnectionEvent = 'lost' | 'reconnected' | 'reconnectFailed'

/** State of one cloud session client, shared by the parts that it is made of. */
export function createClientCore(callbacks: ClientCallbacks = {}) {
  const listeners: Record<ConnectionEvent, Array<(reason?: string) => void>> = {
    lost: [],
    reconnected: [],
    reconnectFailed: [],
  }
  const core = {
    connectionState: 'idle' as SessionConnectionState,
    isSessionExpired: false,
    isPrompting: false,
    /** The agent has been told to stop, and has not taken it yet. */
    isStopping: false,
    session: undefined as AgentSession | undefined,
    /** What the current connection was made with; absent after a disconnect. */
    info: undefined as ConnectInfo | undefined,
    /** What a reconnect would use; it outlives a failed connection. */
    lastInfo: undefined as ConnectInfo | undefined,
    lastHttpError: undefined as HttpFailure | undefined,
    /** Grows with every connect, restore and disconnect: whoever waited across it was overtaken. */
    epoch: 0,

    setConnectionState(state: SessionConnectionState): void {
      if (core.connectionState === state) return
      core.connectionState = state
      callbacks.onConnectionStateChange?.(state)
    },
    setSessionExpired(isExpired: boolean): void {
      if (core.isSessionExpired === isExpired) return
      core.isSessionExpired = isExpired
      callbacks.onSessionExpiredChange?.(isExpired)
    },
    setPrompting(isPrompting: boolean): void {
      if (core.isPrompting === isPrompting) return
      core.isPrompting = isPrompting
      callbacks.onPromptingChange?.(isPrompting)
    },

    deliver(notification: SessionNotification): void {
      try {
        core.info?.onNotification?.(notification)
      } catch (error) {
        hostLog.warn('[sessionService] notification listener failed:', error)
      }
    },
    on(event: ConnectionEvent, listener: (reason?: string) => void): () => void {
      listeners[event].push(listener)
      return () => {
        const index = listeners[event].indexOf(listener)
        if (index >= 0) listeners[event].splice(index, 1)
      }
    },
    emit(event: ConnectionEvent, reason?: string): void {
      for (const listener of listeners[event].slice())
        try {
          listener(reason)
        } catch (error) {
          hostLog.warn(`[sessionService] ${event} listener failed:`, error)
        }
    },
  }
  return core
}

export type ClientCore = ReturnType<typeof createClientCore>
