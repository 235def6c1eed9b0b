import type { TaskType } from '../../../shared/taskType'

/** What a message store learns of the chat that it belongs to. */
export interface MessageStoreOptions {
  /** Names the agent session to the host; undefined means the one that all cloud canvases share. */
  getSessionKey?: () => string | undefined
  getTaskType?: () => TaskType
  /** Renews the signature of an address that is about to expire; without it addresses stay. */
  ensureSignedUrl?: (url: string) => Promise<string>
  /** Goes with every report of a turn. */
  getErrorReportContext?: () => { scene: string; session_id: string; canvas_id?: string }
}
