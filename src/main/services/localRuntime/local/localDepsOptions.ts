import type { ZuvRuntimeHooks, ZuvRuntimeInstance } from '../instance/zuvRuntimeInstance'

/** What tasks on this machine need of the rest of the program. */
export interface LocalDepsOptions {
  createRuntime(hooks: ZuvRuntimeHooks): ZuvRuntimeInstance
  /** Where the runtime keeps its sessions. */
  sessionsDir: string
  canvasAssetsRoot: string
  /** The session's workspace, made when it is missing. */
  resolveCwd(sessionKey: string): string
  persistSessionId(sessionKey: string, sessionId: string): Promise<void>
  /** Tells the user. */
  warn(message: string): void
}
