/** An entry of a task's folder. */
export interface TaskTreeNode {
  name: string
  /** From the task's folder, with the separators of the system. */
  path: string
  type: 'dir' | 'file'
  /** Milliseconds since the epoch. */
  mtime: number
  /** Bytes; of files alone. */
  size?: number
  children?: TaskTreeNode[]
}

/** Reads as much of a file as its kind can show; the page tells the cases apart by `type` and `error`. */
export interface TaskFilePreview {
  type?: 'image' | 'pdf' | 'video' | 'audio' | 'text' | 'binary'
  error?: string
  mime?: string
  /** The whole file. */
  dataUrl?: string
  content?: string
  /** In lower case, with its dot. */
  ext?: string
  size?: number
  name?: string
}

export interface PptxImage {
  mime: string
  dataUrl: string
  name: string
}

export interface PptxSlide {
  /** From 1. */
  index: number
  title: string
  bullets: string[]
  images: PptxImage[]
  notes: string
}

export interface PptxOutline {
  success: true
  name: string
  size: number
  slides: PptxSlide[]
  thumbnail?: string
  fileDataUrl?: string
}

export type PptxPreview = PptxOutline | { success: false; error: string }

/** The folders that tasks have in the user's home. */
export interface TaskService {
  createDir: (taskId: string) => Promise<string>
  /** Null for an id that can't have one. */
  getDir: (taskId: string) => Promise<string | null>
  delete: (taskId: string) => Promise<{ success: boolean }>
  listFiles: (taskId: string) => Promise<TaskTreeNode[]>
  readFile: (taskId: string, filePath: string) => Promise<TaskFilePreview>
  previewPptx: (taskId: string, filePath: string) => Promise<PptxPreview>
}

/** Plans that agents have written. */
export interface PlanService {
  readFile: (filePath: string) => Promise<TaskFilePreview>
}

export interface WorkspaceRemoveResult {
  removed: boolean
  /** Why it is still there. */
  reason?: string
}

export interface AttachmentUsage {
  taskId: string
  bytes: number
  files: number
}

/** The folders that tasks on this machine work in. */
export interface TaskWorkspaceService {
  cleanup: (request: { taskId?: string }) => Promise<WorkspaceRemoveResult>
  /** Largest first. */
  attachmentUsage: () => Promise<AttachmentUsage[]>
}
