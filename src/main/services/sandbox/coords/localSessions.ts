/** What the local runtime knows of its sessions on this machine. */
export interface LocalSessions {
  isAvailable(): boolean
  hasSession(sessionId: string): boolean
  /** True for a session in which nothing was said yet. */
  isBlank(sessionId: string): boolean
  /** The newest session of the key's workspace, empty when there is none; may start the runtime. */
  findSession(sessionKey: string): Promise<string>
}

const none: LocalSessions = {
  isAvailable: () => false,
  hasSession: () => false,
  isBlank: () => false,
  findSession: async () => '',
}

let current = none

export const getLocalSessions = () => current

export function setLocalSessions(sessions: LocalSessions): void {
  current = sessions
}
