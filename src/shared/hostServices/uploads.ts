import type { Outcome } from './outcome'

export interface UploadResult extends Outcome {
  /** Signed, and readable by whoever has it; empty after a failure. */
  url: string
  /** The file won't be taken, however often it is offered. */
  isRefused?: true
}

export interface StoredAttachment extends Outcome {
  path?: string
  /** From the session's workspace, always with forward slashes. */
  relativePath?: string
}

export interface SaveAttachmentRequest {
  name: string
  base64: string
  /** Without a session the file is kept for a day. */
  sessionKey?: string
}

export interface CopyAttachmentRequest {
  sourcePath: string
  name?: string
  sessionKey: string
}

export interface UploadAttachmentRequest {
  name: string
  base64: string
  authToken?: string
}

/** What a user attaches to a prompt. Failures are results too, with a text for the user. */
export interface PromptAttachmentService {
  save: (request: SaveAttachmentRequest) => Promise<StoredAttachment>
  copyToSessionAttachments: (request: CopyAttachmentRequest) => Promise<StoredAttachment>
  uploadToVambo: (request: UploadAttachmentRequest) => Promise<UploadResult>
}

export interface PublicFileRequest {
  localPath: string
  fileName?: string
  authToken?: string
}

/** Pictures that anybody may see. */
export interface MediaService {
  uploadPublicFile: (request: PublicFileRequest) => Promise<UploadResult>
}

export interface CourseAssetRequest {
  taskId: string
  relativePath: string
  fileName?: string
  authToken?: string
}

/** Files of a task's folder that anybody may read. */
export interface CourseService {
  uploadAsset: (request: CourseAssetRequest) => Promise<UploadResult & { size?: number }>
}

export interface FeedbackReport {
  user_info?: { nickname?: string; user_id?: string | number }
  client_version?: string
  platform?: string
  user_agent?: string
  [field: string]: unknown
}

export interface FeedbackRequest {
  report?: FeedbackReport
  screenshots?: { name?: string; base64?: string }[]
  /** Only an explicit false leaves the log out. */
  includeLog?: boolean
  authToken?: string
}

export interface FeedbackOutcome extends Outcome {
  feedbackId?: string
  packageUrl?: string
}

export interface FeedbackService {
  submitToVambo: (request: FeedbackRequest) => Promise<FeedbackOutcome>
}
