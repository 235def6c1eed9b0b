/*
 * Types the calls by which the page drives agent sessions: starting and ending them, prompting,
 * answering what the agent asks, and reaching files and checkpoints. `index.ts` joins
 * `SandboxService` with `ModelServices` and `LocalSandboxService` under one namespace, so `prompt`
 * here becomes the channel `sandbox:prompt`, and a member name used in two of them would share one
 * channel. Results tell failure in different ways, by `ok`, by `success` or by a flag of their
 * own, so a caller has to look at the type of each.
 */
import type { ZuvRuntimeCapability } from '../push'
import type { BusinessEventPayload, ErrorReportPayload } from '../reporting'
import type { ContentBlock, PromptOptions, PromptResult, QuestionAnswers } from '../session'
import type { CheckpointList, RecreateOutcome, RecreateRequest } from './checkpoints'
import type { OneShotRequest, OneShotReply } from './oneShot'
import type { FileOutcome, ListFilesRequest, SandboxFileMeta } from './sandboxFiles'
import type {
  AnswerOutcome,
  ApprovalAnswer,
  AttachmentOutcome,
  ConnectRequest,
  InitSessionParams,
  InitSessionResult,
  RestoreRequest,
  RuntimeUpdateReply,
  RuntimeUpdateRequest,
  SessionConnectionState,
} from './sessions'
import type { WorkspaceRemoveResult } from './tasks'

/** A model of the user's own providers; the selection id names the provider too. */
export interface LocalModelOption {
  provider: string
  model: string
  label: string
  /**
   * Use this to tell entries apart, since two providers may offer the same `model`.
   */
  selectionId: string
}

/** Agent sessions. The last argument names the session; without it the default one is meant. */
export interface SandboxService {
  /**
   * The session key travels inside `params`. Read `taskType` from the result instead of assuming
   * the requested one, because the session may run elsewhere.
   */
  initSession: (params: InitSessionParams) => Promise<InitSessionResult>
  rebuildSession: (params: InitSessionParams) => Promise<InitSessionResult>
  connect: (request: ConnectRequest) => Promise<unknown>
  restoreSession: (request: RestoreRequest) => Promise<unknown>
  pauseAndReconnect: () => Promise<void>
  disconnect: (sessionKey?: string) => Promise<void>
  removeSession: (sessionKey?: string) => Promise<void>
  /** Only on the user's own choice: the task can't reach its old history afterwards. */
  resetSandboxForSession: (sessionKey?: string) => Promise<{ ok: boolean; historyDropped: boolean }>
  clearSandboxCache: () => Promise<{ sandboxCleared: boolean; sessionsCleared: boolean }>
  /**
   * `object` accepts any non-primitive value, so the compiler doesn't catch a misspelt key in the
   * patch.
   */
  updateSession: (patch: object) => Promise<void>
  updateRuntime: (request: RuntimeUpdateRequest) => Promise<RuntimeUpdateReply>
  setModel: (modelId: string) => Promise<void>

  prompt: (input: string | ContentBlock[], options?: PromptOptions) => Promise<PromptResult>
  /**
   * `error` is `unknown`, so narrow it before showing it as text.
   */
  cancel: (sessionKey?: string) => Promise<{ ok: boolean; error?: unknown }>
  /**
   * The one argument is a reason, not a session key; a key passed here still compiles, as both are
   * strings.
   */
  forceEndPrompt: (reason?: string) => Promise<void>
  runOneShot: (request: OneShotRequest) => Promise<OneShotReply>
  answerQuestion: (
    toolCallId: string,
    answers: QuestionAnswers,
    sessionKey?: string,
  ) => Promise<AnswerOutcome>
  /**
   * `reason` comes before the key: `cancelQuestion('t1', 'k1')` gives "k1" as the reason and means
   * the default session. To name a session without a reason, pass `undefined` second.
   */
  cancelQuestion: (
    toolCallId: string,
    reason?: string,
    sessionKey?: string,
  ) => Promise<AnswerOutcome>
  /** Tasks on this machine alone ask for approval, and keep what was attached. */
  answerApproval: (answer: ApprovalAnswer) => Promise<{ ok: boolean; error?: string }>
  /**
   * Check `ok` first; only the successful form has `mediaType`, `name` and `base64`.
   */
  readAttachment: (request: {
    attachmentId: string
    sessionKey?: string
  }) => Promise<AttachmentOutcome>
  hasPendingQuestionRequest: (sessionKey?: string) => Promise<boolean>

  getConnectionState: () => Promise<SessionConnectionState>
  getSessionId: () => Promise<string>
  getSandboxId: (sessionKey?: string) => Promise<string>
  getRuntimeId: (sessionKey?: string) => Promise<string>
  getDataEndpoint: (sessionKey?: string) => Promise<string>
  getSandboxToken: (sessionKey?: string) => Promise<string>
  getUserSandboxId: () => Promise<string>
  getCurrentDialogueId: () => Promise<string>
  getLastHttpError: () => Promise<unknown>
  isPrompting: () => Promise<boolean>
  isSessionExpired: () => Promise<boolean>
  /** Of a canvas whose conversation the backend could not take yet. */
  getWaitingBinding: (
    sessionKey: string,
  ) => Promise<{ sandbox_id: string; corvale_session_id: string; runtime_mode: string } | null>
  hasSessionCoord: (sessionKey: string, taskType?: string) => Promise<boolean>
  /**
   * The caller supplies all four coordinates, and no session key is taken.
   */
  checkSandboxAlive: (request: {
    dataLink: string
    token: string
    sandboxId: string
    sessionId: string
  }) => Promise<boolean>

  /**
   * The result has no place for an error, so an empty string can't be told from an empty file;
   * `writeFile` answers with a `FileOutcome` instead.
   */
  readFileContent: (path: string, sessionKey?: string) => Promise<string>
  readFileBinary: (path: string, sessionKey?: string) => Promise<{ base64: string; size: number }>
  writeFile: (path: string, content: string, sessionKey?: string) => Promise<FileOutcome>
  saveFile: (path: string, sessionKey?: string) => Promise<FileOutcome>
  openExternally: (path: string, sessionKey?: string) => Promise<FileOutcome>
  /**
   * Sizes arrive as text and may be absent. Convert them before comparing, because as strings "9"
   * sorts after "10".
   */
  listSandboxFiles: (request?: ListFilesRequest) => Promise<SandboxFileMeta[]>
  /** By how many ms a cloud workspace's clock is ahead of this machine's, at least; it may be a second more. */
  getClockAhead: (sessionKey?: string) => Promise<number>
  reportReadonlyFs: (report: {
    sessionKey?: string
    rawMessage?: string
  }) => Promise<{ ok: boolean }>

  listCheckpoints: (request: { sandboxId?: string }) => Promise<CheckpointList>
  recreateSession: (request: RecreateRequest) => Promise<RecreateOutcome>

  listLocalModels: (force?: boolean) => Promise<LocalModelOption[]>
  getZuvRuntimeCapability: () => Promise<ZuvRuntimeCapability>
  /**
   * Takes the canvas's number, not a session key. When `removed` is false, `reason` may still be
   * absent.
   */
  removeCanvasLocalWorkspace: (request: { canvasId?: number }) => Promise<WorkspaceRemoveResult>
  retryLocalRuntime: () => Promise<{ ok: boolean; error?: string }>

  reportBusiness: (event: BusinessEventPayload) => Promise<void>
  reportError: (report: ErrorReportPayload) => Promise<void>
}
