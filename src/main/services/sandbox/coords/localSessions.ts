import type { SessionKind } from '../sessionKinds'

/** The sessions of the runtime on this machine, and what it knows of them. */
interface LocalSessions extends SessionKind {
  isAvailable(): boolean
  hasSession(sessionId: string): boolean
  /** True for a session in which nothing was said yet. */
  isBlank(sessionId: string): boolean
  /** The newest session of the key's workspace, empty when there is none; may start the runtime. */
  findSession(sessionKey: string): Promise<string>
  /** Ends the runtime. */
  dispose(): Promise<void>
}

const none: LocalSessions = {
  taskType: 'local',
  isAvailable: () => false,
  hasSession: () => false,
  isBlank: () => false,
  findSession: async () => '',
  clientFor: () => {
    throw new Error('本地运行时不可用')
  },
  dispose: async () => {},
}

let current = none

export const getLocalSessions = () => current

export function setLocalSessions(sessions: LocalSessions): void {
  current = sessions
}
