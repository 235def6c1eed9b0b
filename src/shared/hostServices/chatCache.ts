export interface ChatHistoryCache {
  turns: unknown[]
  savedAt: number
  version: number
  /** Names what the conversation has come to, so that a change of it can be stored alone. */
  revision?: string
}

export interface ChatHistoryChange {
  /** The revision that was changed. */
  after: string
  revision: string
  /** How many turns there are now. */
  count: number
  /** Those that are new or different, by their place. */
  turns: Record<number, unknown>
}

export interface CanvasMetaCache {
  id: number
  title: string
  savedAt: number
}

/** A message that its agent may not have yet; the page keeps more in it than the host needs to know. */
export interface UnsentMessage {
  /** Ids sort by the time of sending. */
  id: string
  /** A path on this machine leads to a copy of the file, as it was when the message was sent. */
  attachments: ReadonlyArray<{ readonly filePath?: string }>
}

/** An account's tasks. Of two lists the one with the higher number is the newer. */
export interface NumberedTaskList {
  number: number
  tasks: unknown[]
}

/** What is not cached, or can't be read, is null. */
export interface ChatCacheService {
  saveHistory: (taskId: string, payload: Partial<ChatHistoryCache>) => Promise<boolean>
  /** False when it has to be saved whole. */
  changeHistory: (taskId: string, change: ChatHistoryChange) => Promise<boolean>
  loadHistory: (taskId: string) => Promise<ChatHistoryCache | null>
  /** Answers the path by which the file is found again. */
  saveArtifactFile: (taskId: string, relPath: string, base64: string) => Promise<string | null>
  readArtifactText: (taskId: string, relPath: string) => Promise<string | null>
  readArtifactBinary: (
    taskId: string,
    relPath: string,
  ) => Promise<{ base64: string; size: number } | null>
  /** When the copy of a file was made, in ms. */
  getArtifactTime: (taskId: string, relPath: string) => Promise<number | null>
  clearTaskCache: (taskId: string) => Promise<{ success: true }>
  saveCanvasMeta: (taskId: string, meta: { id: number; title: string }) => Promise<boolean>
  loadCanvasMeta: (taskId: string) => Promise<CanvasMetaCache | null>
  /** False when the message is not kept, or not with all its files. */
  saveUnsentMessage: (taskId: string, message: UnsentMessage) => Promise<boolean>
  /** Oldest first. */
  loadUnsentMessages: (taskId: string) => Promise<UnsentMessage[]>
  removeUnsentMessage: (taskId: string, id: string) => Promise<void>
  saveTaskList: (account: string, list: NumberedTaskList) => Promise<boolean>
  /** By account; given the numbers of lists that the page has, only newer ones. */
  loadNewerTaskLists: (known: Record<string, number>) => Promise<Record<string, NumberedTaskList>>
}
