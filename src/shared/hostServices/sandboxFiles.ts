import type { Outcome } from './outcome'

export interface FileOutcome extends Outcome {
  canceled?: boolean
  filePath?: string
}

export interface ListFilesRequest {
  dirPath?: string
  sessionKey?: string
  maxDepth?: number
  throwOnNotReady?: boolean
}

export interface SandboxFileMeta {
  path: string
  modifiedTime?: string
  /** Bytes as decimal text, the data plane's form of a 64-bit number. */
  size?: string
}
