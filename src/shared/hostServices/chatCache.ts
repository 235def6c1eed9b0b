export interface ChatHistoryCache {
  turns: unknown[]
  savedAt: number
  version: number
}

export interface CanvasMetaCache {
  id: number
  title: string
  savedAt: number
}

/** What is not cached, or can't be read, is null. */
export interface ChatCacheService {
  saveHistory: (taskId: string, payload: Partial<ChatHistoryCache>) => Promise<boolean>
  loadHistory: (taskId: string) => Promise<ChatHistoryCache | null>
  /** Answers the path by which the file is found again. */
  saveArtifactFile: (taskId: string, relPath: string, base64: string) => Promise<string | null>
  readArtifactText: (taskId: string, relPath: string) => Promise<string | null>
  readArtifactBinary: (
    taskId: string,
    relPath: string,
  ) => Promise<{ base64: string; size: number } | null>
  clearTaskCache: (taskId: string) => Promise<{ success: true }>
  saveCanvasMeta: (taskId: string, meta: { id: number; title: string }) => Promise<boolean>
  loadCanvasMeta: (taskId: string) => Promise<CanvasMetaCache | null>
}
