/*
 * Types the small services by which the page reaches the desktop: logging, shell, browser,
 * downloads and clipboard. `index.ts` gives each its own namespace, so `write` becomes
 * `log:write`. Results built on `Outcome` tell failure by `success`, the clipboard's by `ok`, and
 * the existence checks answer with a bare boolean.
 */
import type { Outcome } from './outcome'

export interface LogService {
  write: (message: string) => Promise<void>
  debug: (message: string) => Promise<void>
  message: (message: string) => Promise<void>
}

export interface ShellResult extends Outcome {
  path?: string
}

export interface ShellService {
  checkPathExists: (filePath: string) => Promise<boolean>
  checkFileExists: (filePath: string) => Promise<boolean>
  openExternal: (url: string) => Promise<ShellResult>
  /**
   * The task id comes first; swapped arguments would still compile, as both are strings.
   */
  showItemInFolder: (taskId: string, filePath: string, expertId?: string) => Promise<ShellResult>
  openTaskFolder: (taskId: string) => Promise<ShellResult>
}

export interface BrowserService {
  open: (url: string) => Promise<ShellResult>
}

export interface DownloadResult extends Outcome {
  filePath?: string
}

export interface FileService {
  download: (request: { url: string; filename?: string }) => Promise<DownloadResult>
}

export interface ClipboardReadOptions {
  /** The bytes of every file that is not too large. */
  withData?: boolean
  /** The bytes of images that can be shown, within a budget. */
  withImageData?: boolean
}

export interface ClipboardFileEntry {
  path: string
  name: string
  size: number
  mediaType: string
  /**
   * Test it per entry, even when bytes were requested: files over the limits come without it.
   */
  dataUrl?: string
}

export interface ClipboardFiles {
  ok: boolean
  files: ClipboardFileEntry[]
  error?: string
}

export interface ClipboardService {
  readFiles: (options?: ClipboardReadOptions) => Promise<ClipboardFiles>
}
