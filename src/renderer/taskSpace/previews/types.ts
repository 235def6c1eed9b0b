/** What a preview reads and writes of the panel that shows it. */
export interface PreviewState {
  readonly taskId: string
  readonly root: HTMLElement
  readonly previewEl: HTMLElement | null
  previewingPath: string | null
  workspaceDir: string | null
  /** When the copy was made that stands for the shown file. */
  copiedAt?: number
}

export type TaskFileType = 'text' | 'image' | 'video' | 'audio' | 'pdf' | 'binary'

/** One workspace file, read whole. A failure holds nothing but its type and the message to show. */
export interface TaskFileResult {
  type: TaskFileType
  /** Of texts. */
  content?: string
  /** Of everything else. */
  dataUrl?: string
  mime?: string
  ext?: string
  size?: number
  name?: string
  /** It is a copy of what a turn left, made then. */
  copiedAt?: number
  error?: string
}

/** What the last listing of the workspace knows of a file. */
export interface ListedFile {
  size?: number
  mtime?: number
}

/** What previews ask of the panel around them. */
export interface PreviewPanel {
  setPreviewingPath(state: PreviewState, path: string | null): void
  syncSelectedState(state: PreviewState, path: string | null): void
  lookupListedFile(state: PreviewState, path: string): ListedFile | undefined
  /** Opens a file that another one names. */
  openNamed(state: PreviewState, path: string): void
  /** As the workspace calls the file that another one names. */
  asListed(state: PreviewState, path: string): string
  /** The panel around an element. */
  findState(element: Element): PreviewState | undefined
  isLocalTask(taskId: string): boolean
  /** The panel's own icon, or else the named symbol. */
  navIcon(kind: 'download' | 'refresh', symbolName: string): Element
  readSandboxFile(path: string, taskId: string): Promise<TaskFileResult>
  /** When the copy was made that is kept of a file; null when there is none. */
  findCopy(path: string, taskId: string): Promise<number | null>
  /** Null when no listing can tell. */
  checkSandboxFileExists(path: string, taskId: string): Promise<boolean | null>
}
